import { type RefObject, useEffect, useRef, useState } from "react";
import { canAnimate } from "../../../ui/gestures/animationSupport";

/** Shows a name on one line. If it doesn't fit, it moves to its end and back. */
export function MarqueeText({ children }: { children: string }) {
  const box = useRef<HTMLSpanElement>(null);
  const content = useRef<HTMLSpanElement>(null);
  const overflow = useOverflow(box, content, children);

  useEffect(() => {
    if (!content.current || overflow === 0 || !canAnimate(content.current)) return;
    const animation = content.current.animate(getMarqueeFrames(overflow), {
      duration: getMarqueeDuration(overflow),
      iterations: Number.POSITIVE_INFINITY,
    });
    return () => animation.cancel();
  }, [overflow]);

  return (
    <span ref={box} className="block min-w-0 max-w-full overflow-hidden whitespace-nowrap">
      <span ref={content} className="inline-block">
        {children}
      </span>
    </span>
  );
}

/** The movement pauses at the beginning and at the end, so that both can be read. */
function getMarqueeFrames(overflow: number): Keyframe[] {
  const [start, end] = ["none", `translateX(-${overflow}px)`];
  return [
    { transform: start, offset: 0 },
    { transform: start, offset: 0.14, easing: "ease-in-out" },
    { transform: end, offset: 0.54 },
    { transform: end, offset: 0.72, easing: "ease-in-out" },
    { transform: start, offset: 1 },
  ];
}

/** Returns the duration in milliseconds. Longer names take longer, within limits. */
export function getMarqueeDuration(overflow: number): number {
  return Math.min(7_000, Math.max(4_800, 4_200 + 18 * overflow));
}

/** Returns by how many pixels the text is wider than its box. It is measured again once the font has loaded. */
function useOverflow(box: RefObject<HTMLElement | null>, content: RefObject<HTMLElement | null>, text: string): number {
  const [overflow, setOverflow] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width
  useEffect(() => {
    const [outer, inner] = [box.current, content.current];
    if (!outer || !inner) return;
    const measure = () => setOverflow(Math.max(0, Math.ceil(inner.offsetWidth - outer.clientWidth)));
    measure();
    // The observer also reacts when the font has loaded, since that changes the text's width.
    const observer = new ResizeObserver(measure);
    observer.observe(outer);
    observer.observe(inner);
    return () => observer.disconnect();
  }, [box, content, text]);
  return overflow;
}
