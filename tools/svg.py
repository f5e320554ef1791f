"""Draws SVG files as PNG files, with the libraries that draw them everywhere on this system. They are called here and
not as a program: to start one for each of two thousand pictures would take longer than all the drawing."""
import ctypes
import math
import os
from ctypes import POINTER, byref, c_char_p, c_double, c_int, c_uint32, c_void_p


class Error(ctypes.Structure):
    _fields_ = ("domain", c_uint32), ("code", c_int), ("message", c_char_p)


def known(library, name, answer, *takes):
    function = getattr(library, name)
    function.restype, function.argtypes = answer, takes
    return function


rsvg, cairo, objects = map(ctypes.CDLL, ("librsvg-2.so.2", "libcairo.so.2", "libgobject-2.0.so.0"))
read = known(rsvg, "rsvg_handle_new_from_file", c_void_p, c_char_p, POINTER(POINTER(Error)))
set_dpi = known(rsvg, "rsvg_handle_set_dpi", None, c_void_p, c_double)
size = known(rsvg, "rsvg_handle_get_intrinsic_size_in_pixels", c_int, c_void_p, POINTER(c_double), POINTER(c_double))
render = known(rsvg, "rsvg_handle_render_document", c_int, c_void_p, c_void_p, POINTER(c_double * 4), POINTER(POINTER(Error)))
release = known(objects, "g_object_unref", None, c_void_p)
new_surface = known(cairo, "cairo_image_surface_create", c_void_p, c_int, c_int, c_int)
new_pen = known(cairo, "cairo_create", c_void_p, c_void_p)
write = known(cairo, "cairo_surface_write_to_png", c_int, c_void_p, c_char_p)
told = known(cairo, "cairo_status_to_string", c_char_p, c_int)
drop_pen = known(cairo, "cairo_destroy", None, c_void_p)
drop_surface = known(cairo, "cairo_surface_destroy", None, c_void_p)


def draw(source, picture):
    """Draws the source in its own size. That is rounded up to whole pixels, so the last ones may be covered in part."""
    error, width, height = POINTER(Error)(), c_double(), c_double()
    handle = read(bytes(source), byref(error))
    if not handle:
        raise SystemExit(f"{source}: {error.contents.message.decode()}")
    set_dpi(handle, 96)
    if not size(handle, byref(width), byref(height)):
        raise SystemExit(f"{source}: its <svg> takes a width and a height")
    surface = new_surface(0, math.ceil(width.value), math.ceil(height.value))
    pen = new_pen(surface)
    done = render(handle, pen, byref((c_double * 4)(0, 0, width, height)), byref(error))
    status = write(surface, bytes(picture))
    drop_pen(pen)
    drop_surface(surface)
    release(handle)
    if not done or status:
        raise SystemExit(f"{source}: {told(status).decode() if done else error.contents.message.decode()}")


def renew(source, picture):
    """Draws the image, unless there is one of the source as it is now."""
    stamp = source.stat().st_mtime_ns
    if not picture.exists() or picture.stat().st_mtime_ns != stamp:
        picture.parent.mkdir(parents=True, exist_ok=True)
        draw(source, picture)
        os.utime(picture, ns=(stamp, stamp))
