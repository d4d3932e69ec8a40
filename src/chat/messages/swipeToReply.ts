import { followFinger } from "../../ui/gestures/followFinger";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { type PressEvent, readContact } from "../../ui/gestures/longPressInput";
import type { LongPressContext, LongPressOptions } from "../../ui/gestures/longPressOptions";
import { type ChatStore, openOverlay } from "../app/chatState";
import { findMessage, openMessageMenu } from "./messageActions";

const HOLD_MS = 500;
/** The distance that a finger may move while holding a message. Moving it farther to the left is a swipe. */
const SWIPE_FROM_PX = 36;
const REPLY_FROM_PX = 60;
const FARTHEST_PX = 90;

/**
 * Returns how far a finger has moved a message to the left, from 0 to 90 pixels. Mostly vertical movements scroll and
 * return 0.
 */
export function getSwipeOffset(x: number, y: number): number {
  return -x > SWIPE_FROM_PX && -x > Math.abs(y) ? Math.min(-x, FARTHEST_PX) : 0;
}

/**
 * The gestures on a message:
 *
 *   held still ── 500 ms ──> its menu opens
 *      └── moved to the left ──> the bubble follows ── released far enough ──> a reply to it begins
 */
export function createMessageGestures(store: ChatStore): LongPressOptions<LongPressContext> {
  let endSwipe = () => {};

  function followSwipe(event: PressEvent, id: string): void {
    const row = event.currentTarget as HTMLElement;
    const contact = readContact(event);
    let offset = 0;
    const shift = (next: number) => {
      if (next === offset) return;
      offset = next;
      row.toggleAttribute("data-swiped", offset > 0);
      row.style.setProperty("--swipe", String(offset));
    };
    const stopFollowing = followFinger(contact, false, {
      move: (_event, { x, y }) => {
        const next = getSwipeOffset(x - contact.point.x, y - contact.point.y);
        if (next) shift(next);
      },
      release(release) {
        // Otherwise a mouse would click on the message that it has dragged.
        if (offset && "pointerId" in release) armGhostClickGuard(release);
        if (offset > REPLY_FROM_PX) replyTo(store, id);
        endSwipe();
      },
      takeOver({ type }) {
        if (type !== "lostpointercapture") endSwipe();
      },
    });
    endSwipe = () => {
      stopFollowing();
      shift(0);
    };
  }

  return {
    source: "chatMessageLongPress",
    delay: HOLD_MS,
    cancelDistance: SWIPE_FROM_PX,
    // Otherwise the buttons within a message would receive no clicks.
    disablePointerCapture: true,
    getDebugPayload: ({ id }) => ({ messageId: id }),
    getVisualTarget: () => '[data-quorvi-chat-message-context-menu="true"]',
    onStart({ event, context }) {
      endSwipe();
      if (!isOnSlider(event)) followSwipe(event, context.id ?? "");
    },
    onLongPress({ event, context, point }) {
      endSwipe();
      if (!isOnSlider(event)) openMessageMenu(store, context.id ?? "", point);
    },
    onEnd({ event, wasLongPressed }) {
      // The menu is now below the finger, and the click that follows would choose one of its entries.
      if (wasLongPressed && event instanceof PointerEvent) armGhostClickGuard(event);
    },
    onCancel({ reason }) {
      if (reason !== "move") endSwipe();
    },
  };
}

/** Returns true on the slider of a voice note, where a finger changes the position. */
const isOnSlider = ({ target }: PressEvent): boolean => target instanceof HTMLInputElement;

function replyTo(store: ChatStore, id: string): void {
  const message = findMessage(store, id);
  if (message) openOverlay(store, "reply", message);
}
