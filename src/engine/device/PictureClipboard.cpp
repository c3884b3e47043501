/*
 * Offers one PNG on the X11 clipboard. Set opens a connection of its own, makes an invisible
 * window the clipboard's owner and starts a thread, which answers requests from its own copy of
 * the picture. Clear ends that thread by destroying the window, and closes the connection only
 * after the thread has been joined.
 */
#include "engine/device/PictureClipboard.h"

#include <xcb/xcb.h>

namespace Vaziza::Engine {

namespace {

// XCB allocates replies and events with malloc, so delete would be wrong for them.
struct FreeMessage {
  void operator()(void* message) const { free(message); }
};
template <class T>
using Message = std::unique_ptr<T, FreeMessage>;

xcb_atom_t AtomOf(xcb_connection_t* desktop, std::string_view name) {
  const auto request = xcb_intern_atom(desktop, false, uint16_t(name.size()), name.data());
  const Message<xcb_intern_atom_reply_t> answer(xcb_intern_atom_reply(desktop, request, nullptr));
  return answer ? answer->atom : xcb_atom_t(XCB_NONE);
}

struct Offer {
  xcb_atom_t clipboard, targets, png;
  std::string picture;

  void Answer(xcb_connection_t* desktop, const xcb_selection_request_event_t& request) const {
    // Old clients name no property; the convention is then to use the target's name.
    const auto place = request.property ? request.property : request.target;
    bool isGiven = true;
    if (request.target == targets) {
      // Those who paste ask for TARGETS first, to learn which kinds they can have.
      const xcb_atom_t kinds[] = {targets, png};
      xcb_change_property(desktop, XCB_PROP_MODE_REPLACE, request.requestor, place, XCB_ATOM_ATOM, 32, 2, kinds);
    } else if (request.target == png) {
      constexpr size_t Most = 1 << 17;  // requests have a largest size
      // 300000 bytes go as 131072, 131072 and 37856: the first piece replaces what the property
      // held, the others are appended.
      for (size_t from = 0; from < picture.size(); from += Most) {
        xcb_change_property(desktop, from ? XCB_PROP_MODE_APPEND : XCB_PROP_MODE_REPLACE, request.requestor, place, png,
                            8, uint32_t(std::min(Most, picture.size() - from)), picture.data() + from);
      }
    } else {
      isGiven = false;
    }
    // The notice has only 24 bytes, but xcb_send_event reads 32: the union makes room for them.
    union {
      xcb_selection_notify_event_t notice;
      char bytes[32];  // so much is sent of any
    } answer{};
    answer.notice.response_type = XCB_SELECTION_NOTIFY;
    answer.notice.time = request.time;
    answer.notice.requestor = request.requestor;
    answer.notice.selection = request.selection;
    answer.notice.target = request.target;
    // No property in the notice tells the asker that it was refused.
    answer.notice.property = isGiven ? place : xcb_atom_t(XCB_NONE);
    xcb_send_event(desktop, false, request.requestor, XCB_EVENT_MASK_NO_EVENT, answer.bytes);
    xcb_flush(desktop);
  }

  void Hand(xcb_connection_t* desktop) const {
    while (const Message<xcb_generic_event_t> event{xcb_wait_for_event(desktop)}) {
      // The top bit only marks events that another client sent.
      const int type = event->response_type & 0x7f;
      // Either another program has taken the clipboard or Clear has destroyed the window. A broken
      // connection ends the loop too, with a null event.
      if (type == XCB_SELECTION_CLEAR || type == XCB_DESTROY_NOTIFY) return;
      if (type == XCB_SELECTION_REQUEST) {
        Answer(desktop, reinterpret_cast<const xcb_selection_request_event_t&>(*event));
      }
    }
  }
};

}  // namespace

bool PictureClipboard::Set(std::string png) {
  Clear();
  _desktop = xcb_connect(nullptr, nullptr);
  // Even a failed connection is an object that has to be disconnected, which Clear does.
  if (xcb_connection_has_error(_desktop)) return Clear(), false;
  const auto* screen = xcb_setup_roots_iterator(xcb_get_setup(_desktop)).data;
  _window = xcb_generate_id(_desktop);
  // Without this mask the destruction of the window would not be reported, and Clear would wait
  // forever in join.
  const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
  xcb_create_window(_desktop, 0, _window, screen->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
  Offer offer{AtomOf(_desktop, "CLIPBOARD"), AtomOf(_desktop, "TARGETS"), AtomOf(_desktop, "image/png"),
              std::move(png)};
  xcb_set_selection_owner(_desktop, _window, offer.clipboard, XCB_CURRENT_TIME);
  // Taking ownership brings no reply, so the server is asked who the owner is now.
  const Message<xcb_get_selection_owner_reply_t> owner(
      xcb_get_selection_owner_reply(_desktop, xcb_get_selection_owner(_desktop, offer.clipboard), nullptr));
  if (!owner || owner->owner != _window) return Clear(), false;
  _handing = std::thread([desktop = _desktop, offer = std::move(offer)] { offer.Hand(desktop); });
  return true;
}

void PictureClipboard::Clear() {
  if (!_desktop) return;
  // A thread that has already ended, after another program copied something, still has to be
  // joined.
  if (_handing.joinable()) {
    xcb_destroy_window(_desktop, _window);  // the thread hears of it
    xcb_flush(_desktop);
    _handing.join();
  }
  xcb_disconnect(std::exchange(_desktop, nullptr));
}

}  // namespace Vaziza::Engine
