import { type PointerEvent, type RefObject, useRef, useState } from "react";
import type { Point } from "../../ui/images/photoText/layerPlacement";
import { followFingers, isZoomed, limitZoom, readTurn, WHOLE_PHOTO, type Zoom } from "./photoZoom";
import { measureWay, preventScrolling, useTouches } from "./useTouches";

interface ZoomHandlers {
  /** Called when a gesture changes the zoom, so that the controls over the photo can be hidden. */
  onZoom: () => void;
  onTurn: (step: -1 | 1) => void;
  onClose: () => void;
}

/** The state at the start of a gesture, or when the mouse grabs an enlarged photo. */
interface Hold {
  fingers: readonly Point[];
  zoom: Zoom;
}

const TURN = { leastPx: 48, slant: 1.25 };
const CLOSE = { leastPx: 86, slant: 1.2 };
const CLOSER_LOOK = 2.35;
const STILL_PX = 5;

/**
 * Handles gestures on a photo in full screen:
 *
 *   two fingers   enlarge and move it
 *   one finger    moves an enlarged photo; otherwise sideways turns to another one, and down closes it
 *
 * A click that is only caused by a gesture is ignored.
 */
export function usePhotoZoom(area: RefObject<HTMLElement | null>, { onZoom, onTurn, onClose }: ZoomHandlers) {
  const [zoom, setZoom] = useState(WHOLE_PHOTO);
  const hold = useRef<Hold>(undefined);
  const start = useRef<Point>(undefined);
  const isClickDue = useRef(false);

  const follow = ({ fingers, zoom: from }: Hold, now: readonly Point[]) =>
    setZoom(limitZoom(followFingers(from, fingers, now), Math.max(window.innerWidth, window.innerHeight)));
  const pan = (now: Point) => {
    const [from] = hold.current?.fingers ?? [];
    if (!hold.current || !from) return;
    const way = measureWay(from, now);
    if (Math.max(Math.abs(way.x), Math.abs(way.y)) > STILL_PX) isClickDue.current = true;
    follow(hold.current, [now]);
  };

  useTouches(area, {
    start(fingers, event) {
      const isPinch = fingers.length > 1;
      hold.current = isPinch || isZoomed(zoom) ? { fingers, zoom } : undefined;
      start.current = isPinch ? undefined : fingers[0];
      // A click from an earlier gesture would have arrived by now.
      isClickDue.current = isPinch;
      if (!isPinch) return;
      preventScrolling(event);
      onZoom();
    },
    move(fingers, event) {
      const [finger] = fingers;
      if (!hold.current || !finger) return;
      preventScrolling(event);
      if (fingers.length > 1) follow(hold.current, fingers);
      else if (start.current) pan(finger);
    },
    end(fingers, lifted) {
      if (fingers.length > 1) return;
      const way = start.current && lifted && !hold.current && measureWay(start.current, lifted);
      hold.current = undefined;
      start.current = undefined;
      if (!way) return;
      const isDown = way.y > CLOSE.leastPx && way.y > CLOSE.slant * Math.abs(way.x);
      const step = isDown ? 0 : readTurn(way, TURN);
      isClickDue.current = isDown || step !== 0;
      if (isDown) onClose();
      else if (step) onTurn(step);
    },
    cancel() {
      hold.current = undefined;
      start.current = undefined;
    },
  });

  const mouse = {
    onPointerDown({ pointerType, clientX, clientY, pointerId, currentTarget }: PointerEvent<HTMLElement>) {
      if (pointerType !== "mouse" || !isZoomed(zoom)) return;
      currentTarget.setPointerCapture(pointerId);
      hold.current = { fingers: [{ x: clientX, y: clientY }], zoom };
    },
    onPointerMove({ pointerType, clientX, clientY }: PointerEvent) {
      if (pointerType === "mouse") pan({ x: clientX, y: clientY });
    },
    onLostPointerCapture({ pointerType }: PointerEvent) {
      if (pointerType === "mouse") hold.current = undefined;
    },
  };

  return {
    zoom,
    mouse,
    toggleCloserLook() {
      setZoom(isZoomed(zoom) ? WHOLE_PHOTO : { ...WHOLE_PHOTO, scale: CLOSER_LOOK });
      onZoom();
    },
    /** Returns whether the last click was only caused by a gesture, and then forgets that. */
    takeGestureClick(): boolean {
      const isFromGesture = isClickDue.current;
      isClickDue.current = false;
      return isFromGesture;
    },
  };
}
