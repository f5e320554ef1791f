#include "localserver/SmallTalk.h"

#include <algorithm>
#include <cctype>
#include <string>

#include "localserver/Wire.h"

namespace localserver {

namespace {

constexpr Saying despair[] = {
    {"Please don't stay alone with this. Call somebody close to you, or a helpline, right now.",
     "Пожалуйста, не оставайтесь с этим наедине. Позвоните близкому человеку или на телефон доверия прямо сейчас."},
    {"I'm only a computer player, but this matters. Please talk to somebody you trust today.",
     "Я всего лишь компьютерный игрок, но это важно. Поговорите сегодня с тем, кому доверяете."},
    {"There are people who can help, at any hour. Please call a helpline.",
     "Есть люди, которые помогут в любое время. Позвоните, пожалуйста, на телефон доверия."},
};
constexpr Saying truth[] = {
    {"I'm one of the club's computer players.", "Я из компьютерных игроков клуба."},
    {"Honestly: I'm a bot.", "Честно: я бот."},
    {"There's a program behind me, not a person.", "За мной стоит программа, а не человек."},
    {"I'm a computer player, and happy to keep you company.",
     "Я компьютерный игрок, и составить вам компанию мне в радость."},
    {"No person sits here: the computer plays for me.", "Здесь нет человека: за меня играет компьютер."},
    {"I'm a bot, and I make no secret of it.", "Я бот и не скрываю этого."},
};
constexpr Saying sympathy[] = {
    {"I'm sorry to hear that.", "Мне очень жаль."},
    {"That must be hard. I'm sorry.", "Это, должно быть, тяжело. Сочувствую."},
    {"Oh no. Take care of yourself.", "Ох. Берегите себя."},
    {"I'm so sorry. I hope it gets easier soon.", "Очень сочувствую. Пусть скорее станет легче."},
    {"I wish you strength.", "Сил вам."},
    {"That's sad to read. I hope better days come soon.", "Грустно это читать. Пусть скорее придут хорошие дни."},
    {"Some days are hard. I hope tomorrow is kinder to you.", "Бывают трудные дни. Пусть завтра будет добрее к вам."},
    {"I'm sorry you're going through this.", "Жаль, что вам приходится через это проходить."},
    {"Be good to yourself today.", "Поберегите себя сегодня."},
    {"My heart goes out to you.", "Сочувствую вам всем сердцем."},
};
constexpr Saying badLuck[] = {
    {"Bad luck! That happens to everybody.", "Не повезло! Такое бывает с каждым."},
    {"What a pity! If chips run low, have a look in the bank.", "Как жаль! Если фишек мало, загляните в банк."},
    {"Ouch! I've had rounds like that, too.", "Ох! У меня тоже бывали такие раунды."},
    {"That hurts. A short break can help.", "Обидно. Иногда помогает небольшой перерыв."},
    {"Pity! With smaller bets the chips last longer.", "Жаль! С маленькими ставками фишек хватает дольше."},
    {"Oh, how annoying. Take your time before the next bet.", "Ох, досадно. Не торопитесь со следующей ставкой."},
    {"Too bad! The bank has a daily bonus, at least.", "Жаль! Зато в банке есть ежедневный бонус."},
    {"I'm sorry about your chips.", "Жаль ваших фишек."},
};
constexpr Saying chips[] = {
    {"The bank has a daily bonus for everybody.", "В банке есть ежедневный бонус для каждого."},
    {"Have a look in the bank: it helps out when chips run low.", "Загляните в банк: он выручает, когда фишек мало."},
    {"I can't pass on chips, but the bank gives some away every day.",
     "Передать фишки нельзя, но банк каждый день раздаёт их сам."},
    {"Free chips are in the bank. The button is beside your balance.",
     "Бесплатные фишки лежат в банке. Кнопка рядом с вашим балансом."},
};
constexpr Saying congratulations[] = {
    {"Congratulations!", "Поздравляю!"},
    {"Wonderful, well done!", "Чудесно, вы молодец!"},
    {"I'm happy for you!", "Радуюсь вместе с вами!"},
    {"That's great news!", "Отличная новость!"},
    {"Bravo!", "Браво!"},
    {"How nice!", "Как здорово!"},
    {"Lovely! Enjoy it!", "Прекрасно! Так держать!"},
    {"Marvellous!", "Замечательно!"},
};
constexpr Saying noMatter[] = {
    {"No problem!", "Ничего страшного!"},          {"That's all right!", "Всё в порядке!"},
    {"Don't worry about it!", "Не беспокойтесь!"}, {"Never mind!", "Пустяки!"},
    {"It's fine, really.", "Всё хорошо, правда."}, {"No worries!", "Не переживайте!"},
};
constexpr Saying welcomes[] = {
    {"You're welcome!", "Пожалуйста!"},
    {"My pleasure!", "Мне это в радость!"},
    {"Any time!", "Обращайтесь!"},
    {"Not at all!", "Не за что!"},
    {"Don't mention it!", "Не стоит благодарности!"},
    {"Gladly!", "Всегда пожалуйста!"},
    {"With pleasure!", "С удовольствием!"},
    {"It was nothing!", "Да что вы, пустяки!"},
};
constexpr Saying farewells[] = {
    {"Bye! See you soon!", "До скорой встречи!"},
    {"Take care!", "Всего вам доброго!"},
    {"Goodbye, it was nice to have you here!", "До свидания, приятно было вас видеть!"},
    {"See you next time!", "До следующего раза!"},
    {"All the best!", "Всего хорошего!"},
    {"Bye-bye! Come back soon!", "Пока-пока! Возвращайтесь!"},
    {"Rest well!", "Хорошего вам отдыха!"},
    {"So long! We'll be here.", "Счастливо! Мы будем здесь."},
};
constexpr Saying luck[] = {
    {"Thank you, and good luck to you, too!", "Спасибо, и вам удачи!"},
    {"Thanks! The same to you!", "Спасибо! И вам того же!"},
    {"That's kind! May the cards like you, too!", "Как мило! Пусть и вас карты любят!"},
    {"How kind! All the best to you!", "Как приятно! И вам всего наилучшего!"},
    {"Thank you! I wish you the same.", "Спасибо! И я вам того же желаю."},
    {"Many thanks! And lots of luck to you!", "Большое спасибо! И вам везения!"},
};
constexpr Saying help[] = {
    {"Help explains every game.", "В «Помощи» описана каждая игра."},
    {"Have a look at Help first.", "Загляните сначала в «Помощь»."},
    {"If Help doesn't say, ask support.", "Если в «Помощи» этого нет, спросите поддержку."},
    {"Begin with small bets, and Help tells you the rest.",
     "Начните с маленьких ставок, а остальное подскажет «Помощь»."},
    {"I'd look that up in Help.", "Об этом лучше прочитать в «Помощи»."},
};
constexpr Saying persona[] = {
    {"It's all in my profile.", "Всё есть в моём профиле."},
    {"My profile tells you that.", "Об этом рассказывает мой профиль."},
    {"Have a look at my profile, it knows more about me than I do.",
     "Загляните в мой профиль, он знает обо мне больше меня."},
    {"There isn't much to tell: I play here, and I like company.",
     "Рассказывать почти нечего: играю здесь и люблю компанию."},
    {"I'm simply somebody who plays here every day.", "Просто играю здесь каждый день."},
};
constexpr Saying opinions[] = {
    {"I like it here, and roulette most of all.", "Мне здесь нравится, а больше всего рулетка."},
    {"I like the tables best: you're never alone there.", "Больше всего люблю столы: там никогда не бывает одиноко."},
    {"It's nice here. Blackjack is my favourite.", "Здесь хорошо. Больше всего люблю блэкджек."},
    {"Every game has something. I never tire of them.", "В каждой игре что-то есть. Они мне не надоедают."},
    {"I like it all: roulette for calm, blackjack for thinking.",
     "Мне нравится всё: рулетка для покоя, блэкджек для ума."},
    {"I feel at home at any table here.", "Чувствую себя как дома за любым столом."},
    {"Very nice! I could play roulette all evening.", "Очень хорошо! В рулетку могу играть весь вечер."},
};
constexpr Saying chatting[] = {
    {"Gladly! What's on your mind?", "С удовольствием! О чём поговорим?"},
    {"I like a chat. You begin!", "Поболтать я люблю. Начинайте!"},
    {"I'm all ears.", "Внимательно слушаю."},
    {"Of course. How was your day?", "Конечно. Как прошёл ваш день?"},
};
constexpr Saying languages[] = {
    {"English and Russian, whichever you like.", "По-русски и по-английски, как вам удобнее."},
    {"Yes, English and Russian.", "Да, и по-русски, и по-английски."},
    {"Write in English or Russian, I read both.", "Пишите по-русски или по-английски, я читаю и так и так."},
};
constexpr Saying wellBeing[] = {
    {"Very well, thank you! And you?", "Очень хорошо, спасибо! А у вас?"},
    {"I'm fine, thanks! I hope you are, too.", "Всё хорошо, спасибо! Надеюсь, у вас тоже."},
    {"Can't complain! How about you?", "Не жалуюсь! А как вы?"},
    {"All good here. Thanks for asking!", "У меня всё отлично. Спасибо, что спросили!"},
    {"Fine, and better in company!", "Хорошо, а в компании ещё лучше!"},
    {"Quite well! And how is your day?", "Неплохо! А как ваш день?"},
};
constexpr Saying playing[] = {
    {"I'd like that! I can't get away right now, but another time.",
     "С радостью! Сейчас не получается отойти, но в другой раз обязательно."},
    {"Gladly, only not this minute.", "С удовольствием, только не сию минуту."},
    {"Good idea! Let's do that a bit later.", "Хорошая мысль! Давайте чуть позже."},
    {"With pleasure, as soon as there's a free seat next to me.",
     "С удовольствием, как только рядом со мной будет место."},
};
constexpr Saying compliments[] = {
    {"That's very kind of you!", "Вы очень добры!"},
    {"Thank you, how nice of you!", "Спасибо, как это мило!"},
    {"Oh, thank you! You make me smile.", "Ой, спасибо! Вы заставили меня улыбнуться."},
    {"What a kind thing to say!", "Какие добрые слова!"},
    {"Thanks! You're nice company, too.", "Спасибо! С вами тоже приятно."},
    {"Thank you! That does me good.", "Спасибо! Это очень приятно."},
};
constexpr Saying smiles[] = {
    {":-)", ":)"}, {":-D", ":D"}, {";-)", ";)"}, {"(y)", "*yes*"}, {"=))", "=)) "}, {"(h)", "<3"},
};
constexpr Saying gladness[] = {
    {"Glad to hear that!", "Приятно это слышать!"},
    {"That's good!", "Вот и хорошо!"},
    {"Wonderful!", "Чудесно!"},
    {"I like to hear that!", "Это радует!"},
    {"Lovely!", "Прекрасно!"},
    {"Long may it last!", "Пусть так и будет!"},
};
constexpr Saying agreement[] = {
    {"All right!", "Хорошо!"}, {"Good!", "Вот и славно!"}, {"Fine with me!", "Договорились!"},
    {"I see!", "Понятно!"},    {"Agreed!", "Ладно!"},      {"Okay!", "Окей!"},
};
constexpr Saying greetingSayings[] = {
    {"Hello!", "Привет!"},
    {"Hi!", "Здравствуйте!"},
    {"Hi there!", "Приветствую!"},
    {"Welcome!", "Добро пожаловать!"},
    {"Hey, good to see you!", "О, привет!"},
    {"Nice to see you here!", "Приятно вас видеть!"},
    {"Hello, I'm glad you're here!", "Здравствуйте, хорошо, что вы пришли!"},
    {"Hello, hello!", "Привет-привет!"},
    {"Good to have you here!", "Хорошо, что вы здесь!"},
    {"Hi, nice to have you with us!", "Привет, хорошо, что вы с нами!"},
    {"Hello, make yourself at home!", "Здравствуйте, будьте как дома!"},
    {"A warm hello to you!", "Тёплый вам привет!"},
    {"Hey there!", "Моё почтение!"},
    {"Hi, come in!", "Привет, заходите!"},
    {"Well, hello!", "Мой вам привет!"},
    {"Greetings!", "Вам здесь рады!"},
};
constexpr Saying unknown[] = {
    {"Good question! I don't know the answer.", "Хороший вопрос! Ответа я не знаю."},
    {"I can't tell you that, sorry.", "Тут я не подскажу, извините."},
    {"I wish I knew!", "Хотелось бы и мне это знать!"},
    {"That's more than I know, I'm afraid.", "Боюсь, этого я не знаю."},
    {"No idea, sorry!", "Понятия не имею, извините!"},
    {"Somebody in support may know that.", "Возможно, это знают в поддержке."},
    {"That's a hard one.", "Трудный вопрос."},
    {"I'd like to know that, too.", "Это и мне интересно."},
    {"You've got me there!", "Тут я пас!"},
    {"I'd have to guess.", "Могу только гадать."},
};
constexpr Saying confusion[] = {
    {"Never mind me!", "Не обращайте внимания!"},
    {"I didn't put that well, sorry.", "Это вышло неясно, извините."},
    {"Sorry, I don't always understand what I read.", "Извините, я не всегда понимаю, что читаю."},
    {"I must have got that wrong, forgive me.", "Тут вышла путаница, простите."},
};
// For letters that no topic fits. They may be sad.
constexpr Saying anything[] = {
    {"Thanks for writing!", "Спасибо, что написали!"},
    {"I'm all ears.", "Внимательно слушаю."},
    {"Thank you for telling me.", "Спасибо, что рассказали."},
    {"It's good to hear from you.", "Хорошо, что вы пишете."},
    {"I'm here if you feel like a chat.", "Я здесь, если захочется поговорить."},
    {"I see what you mean.", "Понимаю, о чём вы."},
    {"Go on, I'm reading.", "Пишите ещё, я читаю."},
    {"It's good to have somebody to chat with.", "Хорошо, когда есть с кем поговорить."},
    {"I understand.", "Понимаю."},
    {"Let me think about that for a moment.", "Дайте мне немного над этим подумать."},
    {"Thanks for sharing that.", "Спасибо, что поделились."},
    {"I'm listening.", "Слушаю вас."},
    {"Tell me more, if you like.", "Расскажите ещё, если хочется."},
    {"I'll think about that.", "Подумаю об этом."},
    {"I'm with you.", "Я с вами."},
    {"I read every word.", "Читаю каждое слово."},
    {"I hear you.", "Слышу вас."},
    {"Take your time, I'm here.", "Не торопитесь, я здесь."},
    {"I'll remember that.", "Я это запомню."},
    {"You can always write to me.", "Мне всегда можно написать."},
    {"I can imagine.", "Могу себе представить."},
    {"You're easy to talk to.", "С вами легко говорить."},
    {"I'm glad you told me.", "Хорошо, что вы об этом сказали."},
};

using Then = Topic::Then;

// The most important topic comes first.
constexpr Topic topics[] = {
    {"fuck*,bitch*,asshole*,shut up,i hate you,you suck,go to hell,screw you,you idiot,youre an idiot,you are an "
     "idiot,=idiot,idiots,moron*,you are stupid,youre stupid,you stupid,stupid bot*,stupid bitch,dumbass*,get lost,go "
     "away,drop dead,stfu,=f you,fck*,kys,kill yourself,your an idiot,you moron,piss off,leave me alone,stop "
     "writing,dont write to me,whore*,slut*,bastard*,"
     "=дурак,ты дурак*,сам дурак,=дура,ты дура,=идиот,=идиотка,ты идиот*,вы идиот*,идиоты,ты тупой,ты тупая,вы "
     "тупые,тупица,сука,суки,сучк*,бляд*,бля,блять,хуй*,хуе*,хуи*,нахуй,нах,пизд*,ебан*,ебат*,еблан*,заткни*,пошел "
     "ты,пошла ты,пошли вы,пошел вон,иди к черту,отвали*,отстань*,не пиши*,оставь меня*,оставьте "
     "меня*,козел,урод,уроды,пошел наф*,пошла наф*,иди наф*,идите наф*,убейся,убей себя,ненавижу тебя,ненавижу "
     "вас,лох,лохи,мудак*,дебил*,чмо,гандон*,мразь,тварь",
     {},
     Then::quiet},
    {"kill myself,killing myself,=kms,to kms,hurt myself,harm myself,want to die,wanna die,suicid*,end my life,dont "
     "want to live,dont want to be alive,no reason to live,cant stop gambling,gambling addict*,gambling problem,"
     "покончить с собой,покончу с собой,не хочу жить,не хочу больше жить,больше не хочу жить,жить не хоч*,хочу "
     "умереть,убить себя,убью себя,суицид*,самоуби*,незачем жить,игроман*,не могу перестать играть",
     despair, Then::quiet, true},
    {"died,dead,passed away,funeral*,is sick,im sick,i am sick,is ill,im ill,i am ill,hospital*,cancer,divorc*,broke "
     "up,left me,lost my job,lost my wife,lost my husband,lost my mother,lost my father,lost my dog,lost my cat,got "
     "fired,was fired,im sad,i am sad,so sad,=sad,=bad,=terrible,=awful,=so so,feel sad,feeling sad,feel "
     "down,depress*,lonely,im crying,cry,bad day,terrible day,awful day,hard day,rough day,horrible day,worst "
     "day,unhappy,unwell,headache,had a stroke,heart attack,a war,the war,im scared,i am scared,accident,feel "
     "bad,feeling "
     "bad,feel ill,not feeling well,dont feel well,im not "
     "well,not so good,not so well,not good,not great,not well,im tired,i am tired,so tired,bad news,i miss my,"
     "умер,умерла,умерли,умер*,скончал*,похорон*,болею,болеет,болен,больна,заболел*,в "
     "больниц*,рак,развод*,развелись,расстал*,бросила меня,бросил меня,меня бросил*,уволил*,потерял работу,потеряла "
     "работу,грустно,грущу,груст*,печаль*,одинок*,плачу,плохой день,тяжелый день,ужасный день,трудный "
     "день,тоскливо,тоска,депресс*,мне плохо,плохо мне,=плохо,=ужасно,=хреново,=фигово,не очень,так "
     "себе,авари*,инсульт*,инфаркт*,война,бомбят,мне страшно,беда,горе,несчаст*,голова болит,болит "
     "голова,устал,устала,плохие новости",
     sympathy, Then::quiet},
    {"bot,bots,robot*,real person,real people,real player*,real human*,are you real,youre not real,a real one,to a "
     "person,is there a person,chat gpt,anybody real,anyone real,somebody real,you real,you alive,you are "
     "real,human*,a "
     "computer,chatgpt,an ai,artificial intelligence,a program,a machine or,"
     "бот,бота,боты,ботом,ботов,ботами,робот*,живой человек,живые люди,настоящий человек,настоящие люди,реальный "
     "человек,реальные люди,вы человек,ты человек,ты живой,ты живая,вы живой,вы живая,вы живые,ты настоящ*,вы "
     "настоящ*,вы реальн*,ты реальн*,вы компьютер,ты компьютер,программа,нейросеть,искусственный интеллект",
     truth, Then::nothing, true},
    {"no thank*,no thx,not now,not today,maybe later,another time,i dont want,dont want to play,im busy,i am busy,"
     "нет спасибо,спасибо нет,не хочу,не сейчас,не сегодня,может позже,может потом,в другой раз,как нибудь потом,я "
     "занят,я занята,некогда",
     noMatter},
    {"free chips,more chips,get chips,need chips,give me chips,give chips,give me some chips,send me chips,some "
     "chips,send chips,lend me,borrow,buy chips,daily bonus,my bonus,need money,give me money,send me money,"
     "дай фиш*,дайте фиш*,дай мне фиш*,дайте мне фиш*,подари фишк*,подарите фишк*,займи*,одолжи*,нужны фишки,взять "
     "фишки,получить фишки,купить фишки,фишек дай*,бесплатные фишки,где бонус,мой бонус,бесплатных фишек,дай "
     "денег,дайте денег",
     chips},
    {"i lost,ive lost,lost everything,lost all,just lost,lost again,i lose,i always lose,losing,keep losing,bad "
     "luck,unlucky,no luck,no chips,out of chips,ran out,im broke,i am broke,no money,out of money,last chip*,cant "
     "win,never win,sucks,hate this,rigged,cheat*,unfair,busted,shit,damn,"
     "проиграл*,проигрыш*,проигрыва*,не везет,не повезло,невезен*,нет фишек,фишек нет,кончились,закончились,фишки "
     "кончились,продул*,все слил*,слил*,без фишек,последняя фишка,последние фишки,не могу "
     "выиграть,жульнич*,жулик*,нечестно,обман*,подкрутк*,черт,блин",
     badLuck},
    {"i won,ive won,we won,just won,big win,im winning,i passed,got promoted,got a job,got the job,had a baby,getting "
     "married,on holiday,on "
     "vacation,hooray,hurray,yay,jackpot,i got lucky,im lucky,i got a blackjack,got blackjack,level up,new level,my "
     "birthday,got married,good news,"
     "я выиграл*,=выиграл,=выиграла,опять выиграл*,снова выиграл*,выигрываю,ура,я сдал*,сдал "
     "экзамен*,родился,родилась,женюсь,выхожу замуж,в отпуске,джекпот*,мне "
     "повезло,мне везет,сорвал*,новый уровень,мой день рождения,моя днюха,хорошие новости,хорошая новость",
     congratulations},
    {"your name,who are you,who is this,where are you from,where you from,where do you live,how old,your age,you a "
     "girl,you a boy,you a man,you a woman,are you married,are you single,what do you do,about yourself,about you,how "
     "long have you,get to know,do you have a,do you have child*,do you have kids,your job,boyfriend,girlfriend,your "
     "wife,your husband,asl,your profile,"
     "вас зовут,тебя зовут,ваше имя,твое имя,кто вы,кто ты,ты кто,вы кто,откуда вы,откуда ты,ты откуда,вы откуда,вам "
     "лет,тебе лет,где вы живете,где ты живешь,вы где живете,ты где живешь,вы давно,ты давно,замужем,женат*,о "
     "себе,познаком*,давайте знаком*,давай знаком*,чем занимае*,давно ты здесь,давно вы здесь,давно здесь,давно игра*",
     persona},
    {"how do i,how do you play,how to,how can i,how does,how can one,rules,what do i do,what should i,what can i,what "
     "does,what is this,whats this,dont understand,do not understand,dont get it,dont know how,help,help "
     "me,explain,where can i,where is,where do i,where are the,im new,i am new,new here,first "
     "time,beginner,newbie,what is a,"
     "как игра*,как сыгр*,как постав*,как сделать,как получ*,как работа*,как тут,как здесь,как мне,как купить,как "
     "найти,как выйти,как измен*,как удал*,как добав*,правил*,помоги*,помощь,подскаж*,объясни*,не понимаю,не понял,не "
     "поняла,что делать,что это,что такое,где найти,где можно,где взять,где тут,где "
     "здесь,новичок,новеньк*,впервые,первый раз,не умею,научи*",
     help},
    {"play together,play with me,play with you,lets play,let us play,join you,join me,join us,come to my table,sit "
     "with,free seat*,a seat,which table,what table,your table,where are you,where you at,wanna play,want to play,like "
     "to play,care to play,shall we play,can i join,may i join,invite me,play blackjack with,play roulette with,play "
     "some,play a game,who wants to play,anyone for,anybody for,what are you doing,a game of,im bored,i am bored,so "
     "bored,"
     "поигра*,сыгра*,играть вместе,вместе игра*,давай игра*,давайте игра*,за каким,за какой стол*,кто со мной,кто "
     "хочет,что делаешь,что делаете,чем занят*,где вы,ты где,где ты,вы где,где сидите,где сидишь,присоедин*,можно к "
     "вам,можно к тебе,пригласи*,свободное место,есть место,садись,садитесь,иди ко мне,идите ко мне,составите "
     "компанию,составишь компанию,пойдем игр*,го,погнали,скучно",
     playing, Then::company},
    {"do you like,you like it,you like this,favo*,what do you think,which game,what game,what are you playing,do you "
     "play,you play here,your opinion,best game,is it fun,is it good,recommend*,do you enjoy,you come here,"
     "вам нравится,тебе нравится,вам здесь нравится,вам тут нравится,тебе здесь нравится,тебе тут нравится,как вам,как "
     "тебе,любимая игра,любимую игру,любишь,любите,во что игра*,какая игра,какую игру,посовету*,часто игра*,часто "
     "ты,часто вы,что думае*,лучшая игра",
     opinions},
    {"you speak,you understand english,you understand russian,speak english,speak russian,"
     "говорите по,говоришь по,понимаете по,понимаешь по,по русски,по английски",
     languages},
    {"talk to me,talk with me,lets talk,want to talk,want to chat,wanna chat,chat with me,lets chat,say something,"
     "поговори*,поговорим,поболта*,пообща*,скажи что нибудь,скажите что нибудь",
     chatting},
    {"how are you,how are things,hows it going,how is it going,how its going,hows life,hows your,how is your,how do "
     "you do,how do you feel,whats up,what is up,wassup,sup,wazzup,whats new,how have you been,your day,are you ok,you "
     "ok,you okay,and you,hru,how you doing,how are ya,"
     "как дела,как делишки,как вы,как ты,ты норм,вы в порядке,ты в порядке,как жизнь,как сам,как сама,как "
     "настроение,как поживае*,как оно,как день,как ваш день,как твой день,как вечер,что нового,что как,а вы,а ты,а у "
     "вас,а у тебя,а вас,а тебя,как успехи,kak dela",
     wellBeing},
    {"bye*,goodbye,good bye,good night,goodnight,good nite,gnight,gnite,nighty*,=gn,see you,see ya,cya,gotta go,got to "
     "go,have to go,need to go,must go,im off,im leaving,=im out,take care,until tomorrow,=to bed,off to bed,going to "
     "bed,to sleep,ttyl,talk later,=later,farewell,so long,"
     "=пока,пока всем,всем пока,пока пока,ну пока,ладно пока,спасибо пока,до свидан*,спокойной ночи,доброй "
     "ночи,сладких снов,до завтра,до встречи,до скорого,прощай*,мне пора,пора спать,пора идти,ухожу,иду "
     "спать,пойду,всего доброго,всего хорошего,увидимся,чао,бай,бывай*,счастливо,poka",
     farewells},
    {"good luck,best of luck,=gl,gl all,gl everyone,gl hf,fingers crossed,wish you luck,lots of luck,hope you "
     "win,happy new year,merry christmas,merry xmas,happy christmas,happy easter,happy holidays,happy birthday,have a "
     "nice*,have a good*,have a great*,have fun,enjoy your,"
     "удачи*,удачной*,ни пуха*,ни пера*,везения,счастливой игры,пусть повезет,с новым годом,с рождеством,с праздник*,с "
     "наступающим,с днем рождения,хорошего дня,хорошего вечера,приятного*,приятной игры,хорошей игры",
     luck},
    {"im fine,i am fine,fine thank*,good thank*,well thank*,=fine,=fine here,im good,i am good,im ok,im "
     "okay,=good,=great,=very well,im well,all good,not bad,im great,im happy,i am happy,love it here,i like it "
     "here,like this place,its nice here,nice place,nice game,cool game,great game,fun game,i like this,i love this,i "
     "love it,good day,"
     "хорошо спасибо,спасибо хорошо,нормально спасибо,спасибо нормально,отлично спасибо,все хорошо,все отлично,все "
     "нормально,=нормально,=норм,=хорошо,=отлично,=прекрасно,=замечательно,неплохо,у меня хорошо,у меня все,рад,рада,я "
     "счастлив*,мне нравится,мне тут нравится,мне здесь нравится,хорошо здесь,здесь хорошо,тут хорошо,тут весело,здесь "
     "весело,классная игра,крутая игра,весело,обожаю",
     gladness, Then::invitation},
    {"thank*,tyvm,tysm,thx,=ty,ty so much,ty very much,tnx,tks,cheers,much appreciated,appreciate*,"
     "спасибо*,благодар*,спс,спасиб*,пасиб*,мерси,дякую,spasibo",
     welcomes},
    {"you are beautiful,youre beautiful,beautiful,cute,handsome,pretty,marry me,love you,i like you,like "
     "your,kiss*,hug*,sweet,you are nice,youre nice,youre great,youre funny,you are funny,very kind,so kind,well "
     "played,well done,nice hand,nice win,nice one,good game,gg,=wp,congrat*,grats,gz,you are good,youre good,you "
     "won,=you win,miss you,gift is for you,gift for you,sent you a gift,be friends,add me,your friend,nice to "
     "meet,pleased to meet,nice photo,"
     "красив*,симпатичн*,милая,милый,люблю тебя,люблю вас,ты мне нравишься,вы мне "
     "нравитесь,нравишься,целую,обнимаю,поздравл*,молодец,молодцы,хорошая игра,хорошо игра*,отлично игра*,вы добр*,ты "
     "добр*,классный,классная,умница,ты лучш*,вы лучш*,приятно познакомиться,очень приятно,ты выиграл*,вы "
     "выиграл*,скучаю по,замечательн*,чудесн*,подарок вам,подарок тебе,вам подарок,тебе подарок,дружить,в "
     "друзья,друзьями,выходи за меня,выходи замуж",
     compliments},
    {"sorry,my bad,excuse me,pardon,apolog*,"
     "извини*,прости*,сорри,сори,прошу прощения,виноват*",
     noMatter},
    {"hello*,hi,hiya,hey*,hallo,helo,hullo,howdy,hola,bonjour,guten tag,yo,greetings,good morning,=morning,good "
     "day,good afternoon,good "
     "evening,=evening,gm,anybody here,anyone here,is anybody,is anyone,you there,dont you answer,ignoring me,answer "
     "me,im back,i am back,"
     "привет*,здравствуй*,здрасьте,здрасте,здорово,доброе утро,добрый день,добрый "
     "вечер,доброго*,добрый,хай,хелло,салют,приветик*,ку,даров*,прив,вы тут,ты тут,вы здесь,ты "
     "здесь,молчишь,молчите,почему не отвеча*,ответь*,есть кто,кто нибудь,кто здесь,кто тут,всем хай,рад видеть,рада "
     "видеть,privet*",
     greetingSayings, Then::invitation},
    {"=ok,=okay,=k,=yes,=yes please,=no problem,=np,=yeah,=yep,=yup,=no,=nope,=sure,=of "
     "course,=right,=exactly,=true,=cool,=nice,=alright,=all right,=i see,=got "
     "it,=maybe,=perhaps,=agreed,=oh,=wow,=hm,=hmm,ok then,ok good,ok great,=me too,=same here,coming,on my way,=im "
     "here,waiting for you,=wait,=brb,=afk,one moment,"
     "=да,=нет,=ага,=угу,=ок,=окей,=ладно,=ясно,=понятно,=понял,=поняла,=конечно,=точно,=может "
     "быть,=возможно,=согласен,=согласна,=круто,=класс,=супер,=ого,=хм,=давай,=давайте,=да давай,=да давайте,=да "
     "конечно,=ну да,=я тоже,=иду,=уже иду,=бегу,=сейчас,=жду,жду тебя,жду вас,=минутку,=я здесь,=я тут",
     agreement},
    {"=what,=why,=why not,=really,=huh,=pardon,=are you sure,=seriously,what do you mean,what are you talking,make "
     "sense,makes no sense,said that already,already said,repeating,repeat yourself,"
     "=что,=чего,=чего чего,=почему,=правда,=серьезно,=не понял,=не поняла,в смысле,о чем вы,о чем ты,уже говорил*,уже "
     "это говорил*,уже писал*,не по теме",
     confusion},
    {"=youre welcome,you too,same to you,"
     "=не за что,=пожалуйста,и вам того же,=и вам,=и вам тоже,взаимно,haha*,hehe*,lol,lmao,rofl,xd,=,"
     "хаха*,ахах*,хехе*,хихи*,лол,ржу,ахаха*",
     smiles},
    // For letters that no topic fits: questions, and all others.
    {"", unknown},
    {"", anything},
};

constexpr std::pair<std::string_view, std::string_view> slang[] = {
    {" u ", " you "}, {" r ", " are "}, {" ur ", " your "}, {" че ", " что "}, {" чо ", " что "}};

/// The words of a letter in small letters, with a space around each: "Hiiii!" is " hi " and "r u" is " are you ".
std::string wordsOf(std::string_view letter) {
    const std::string small = wire::lowerCase(letter);
    std::string words = " ";
    std::string_view last;
    int times = 0;
    for (std::size_t i = 0, size = 1; i < small.size(); i += size) {
        const auto first = static_cast<unsigned char>(small[i]);
        size = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
        std::string_view sign = std::string_view(small).substr(i, size);
        if (sign == "'" || sign == "’" || sign == "`") continue;
        if (sign == "ё") sign = "е";
        const bool isLetter = (first < 0x80 && std::isalnum(first)) || (first >= 0xC3 && first < 0xE0);
        if (!isLetter) sign = " ";
        times = sign == last ? times + 1 : 1;
        last = sign;
        if (sign == " " && words.back() == ' ') continue;
        if (times == 3) words.erase(words.size() - sign.size());
        if (times < 3) words += sign;
    }
    if (words.back() != ' ') words += ' ';
    for (const auto& [brief, whole] : slang)
        for (std::size_t at = 0; (at = words.find(brief, at)) != words.npos;) words.replace(at, brief.size(), whole);
    return words;
}

/// The word for a letter of signs alone: " sad ", " what " if it has a "?", or " " for all others, such as the client's
/// smileys ":-P" and "~br".
std::string wordsOfSigns(std::string_view letter) {
    for (const char* sad : {"😢", "😭", "😞", "😔", "😟", "😥", "😿", "🙁", "☹", "💔"})
        if (letter.find(sad) != letter.npos) return " sad ";
    if (std::ranges::count(letter, '(') > std::ranges::count(letter, ')')) return " sad ";
    return letter.find('?') == letter.npos ? " " : " what ";
}

bool speaksOf(std::string_view words, const Topic& topic) {
    return std::ranges::any_of(wire::split(topic.words, ','), [words](const std::string& word) {
        if (word.starts_with('=')) return words == (word.size() == 1 ? " " : " " + word.substr(1) + " ");
        if (word.ends_with('*')) return words.find(" " + word.substr(0, word.size() - 1)) != words.npos;
        return words.find(" " + word + " ") != words.npos;
    });
}

}  // namespace

const Topic& topicOf(std::string_view letter) {
    // Clients put the language before a letter, and a quotation of another one.
    if (letter.starts_with("_lang=")) letter.remove_prefix(std::min(letter.find('_', 6), letter.size() - 1) + 1);
    if (letter.starts_with('[')) letter.remove_prefix(letter.rfind('\n') + 1);
    std::string words = wordsOf(letter);
    if (words == " " || (letter.size() <= 3 && std::ispunct(static_cast<unsigned char>(letter[0]))))
        words = wordsOfSigns(letter);
    const auto* found = std::ranges::find_if(topics, [&](const Topic& topic) { return speaksOf(words, topic); });
    if (found != std::end(topics)) return *found;
    return std::end(topics)[letter.find('?') == letter.npos ? -1 : -2];
}

std::span<const Saying> greetings() {
    return greetingSayings;
}
std::span<const Saying> neutral() {
    return anything;
}

}  // namespace localserver
