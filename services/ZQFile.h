#pragma once
#include <filesystem>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace engine {
class Texture;
}

namespace ZQ::Common::File {

/// A small file in the client's data folder, named by a path relative to it. This class holds raw bytes, those below
/// other kinds. A new version is written beside the old file and then replaces it, so a failed write leaves the old one
/// whole. Paths that lead out of the data folder are refused.
class ZQFile : public ZQObjectUpdate {
public:
    static bool isExist(const std::string& path);
    /// Deletes the folder that the path names, up to its last "/", with everything in it.
    static bool deleteDir(const std::string& path);

    virtual void remove(const std::string& path);
    virtual bool load(const std::string& path);
    virtual bool save(const std::string& path);

    const std::optional<std::string>& content() const { return m_content; }
    void contentSet(std::optional<std::string> content) { m_content = std::move(content); }

    std::optional<std::string> m_content;
    std::string m_path;

protected:
    /// The full path; not set if the path leads out of the data folder.
    static std::optional<std::filesystem::path> resolve(std::string_view path);
    std::optional<std::string> read(const std::string& path);
    bool write(const std::string& path, std::string_view content, bool lasting = true);
};

class ZQFileString : public ZQFile {
public:
    bool load(const std::string& path) override;
    bool save(const std::string& path) override;
    const std::optional<std::string>& contentString() const { return m_contentStr; }
    void contentStringSet(std::optional<std::string> text) { m_contentStr = std::move(text); }

    std::optional<std::string> m_contentStr;
};

/// A data tree, kept as XML text.
class ZQFileData : public ZQFileString {
public:
    bool load(const std::string& path) override;
    bool save(const std::string& path) override;
    const ZQDataPtr& contentData() const { return m_contentData; }
    void contentDataSet(ZQDataPtr tree) { m_contentData = std::move(tree); }

    ZQDataPtr m_contentData;
};

/// An image: PNG or JPEG, by the path's ending. With other endings the bytes stay as they are. Saving doesn't wait for
/// the disk, since an image that is lost in a power cut is downloaded again.
class ZQFileImage : public ZQFile {
public:
    void remove(const std::string& path) override;
    bool load(const std::string& path) override;
    bool save(const std::string& path) override;
    const std::shared_ptr<engine::Texture>& contentImage() const { return m_image; }
    void contentImageSet(std::shared_ptr<engine::Texture> image) { m_image = std::move(image); }
    bool isPNG() const { return m_format == "png"; }
    bool isJPG() const { return m_format == "jpg"; }
    void setPNG() { m_format = "png"; }
    void setJPG() { m_format = "jpg"; }

    std::shared_ptr<engine::Texture> m_image;
    std::string m_format;

private:
    void setPath(const std::string& path);
};

}  // namespace ZQ::Common::File

using ZQ::Common::File::ZQFile;
using ZQ::Common::File::ZQFileData;
using ZQ::Common::File::ZQFileImage;
using ZQ::Common::File::ZQFileString;
