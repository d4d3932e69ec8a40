import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from "react";

interface ResponsiveNumberProps {
  value?: ReactNode;
  children?: ReactNode;
  className?: string;
  align?: "center" | "left" | "right";
}

const ALIGNMENTS = {
  center: { className: "justify-center text-center", origin: "center" },
  left: { className: "justify-start text-left", origin: "left center" },
  right: { className: "justify-end text-right", origin: "right center" },
};

/** A number that grows smaller rather than lose a digit. */
export function ResponsiveNumber({ value, children, className = "", align = "center" }: ResponsiveNumberProps) {
  const box = useRef<HTMLSpanElement>(null);
  const content = useRef<HTMLSpanElement>(null);
  const [scale, setScale] = useState(1);
  useLayoutEffect(() => {
    if (box.current && content.current) return fitNumberToWidth(box.current, content.current, setScale);
  }, []);
  const { className: alignment, origin } = ALIGNMENTS[align] ?? ALIGNMENTS.center;
  const style = { "--quorvi-number-scale": scale, "--quorvi-number-origin": origin } as CSSProperties;
  return (
    <span
      ref={box}
      data-quorvi-responsive-number="true"
      className={`quorvi-responsive-number ${alignment} ${className}`}
    >
      <span ref={content} className="quorvi-responsive-number__content" style={style}>
        {value ?? children}
      </span>
    </span>
  );
}

const MARGIN_PX = 8;
const SMALLEST_CHANGE = 0.005;

/** Fits the content until the returned function is called; a change of its text changes its size, and is seen. */
function fitNumberToWidth(
  box: HTMLElement,
  content: HTMLElement,
  setScale: (update: (scale: number) => number) => void,
): () => void {
  let frame = 0;
  const measure = () => {
    const width = Math.max(0, box.clientWidth);
    const limit = Math.max(1, width - MARGIN_PX);
    const contentWidth = Math.max(content.scrollWidth, content.offsetWidth);
    const next = width > 0 && contentWidth > limit ? limit / contentWidth : 1;
    setScale((scale) => (Math.abs(next - scale) > SMALLEST_CHANGE ? next : scale));
  };
  const measureSoon = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(measure);
  };
  const observer = new ResizeObserver(measureSoon);
  observer.observe(box);
  observer.observe(content);
  // Another font changes the widths.
  document.fonts?.addEventListener("loadingdone", measureSoon);
  return () => {
    observer.disconnect();
    document.fonts?.removeEventListener("loadingdone", measureSoon);
    cancelAnimationFrame(frame);
  };
}
