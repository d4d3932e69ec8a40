import { type PointerEvent, type RefObject, useRef, useState } from "react";
import type { Point } from "../../ui/images/photoText/layerPlacement";
import { followFingers, isZoomed, limitZoom, readTurn, WHOLE_PHOTO, type Zoom } from "./photoZoom";
import { measureWay, preventScrolling, useTouches } from "./useTouches";

interface ZoomHandlers {
  /** Two fingers, or two quick presses, have the photo for themselves. */
  onZoom: () => void;
  onTurn: (step: -1 | 1) => void;
  onClose: () => void;
}

/** From where fingers began, or a mouse that takes hold of an enlarged photo. */
interface Hold {
  fingers: readonly Point[];
  zoom: Zoom;
}

const TURN = { leastPx: 48, slant: 1.25 };
const CLOSE = { leastPx: 86, slant: 1.2 };
const CLOSER_LOOK = 2.35;
const STILL_PX = 5;

/**
 * A photo that fills the window, under fingers:
 *
 *   two          enlarge it and take it along
 *   one          moves it when it is enlarged; else sideways turns to another, and down closes
 *
 * What a gesture leaves behind as a click is swallowed.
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
      // A click that an earlier gesture left behind has come by now.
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
    /** Tells, once, whether a click only followed a gesture. */
    takeGestureClick(): boolean {
      const isFromGesture = isClickDue.current;
      isClickDue.current = false;
      return isFromGesture;
    },
  };
}
