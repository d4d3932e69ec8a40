import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef, useState } from "react";

/** What a menu's place follows from. */
export interface MenuSpace<Edge extends keyof DOMRect = keyof DOMRect> {
  windowWidth: number;
  windowHeight: number;
  button: Pick<DOMRect, Edge>;
}

interface FloatingMenuProps extends ComponentProps<"div"> {
  place: (space: MenuSpace) => CSSProperties;
}

/** Over everything, beside the open button that stands in the same box. It goes along when the page moves under it. */
export function FloatingMenu({ place, className = "", ...menu }: FloatingMenuProps) {
  const element = useRef<HTMLDivElement>(null);
  const [style, setStyle] = useState<CSSProperties>();
  useLayoutEffect(() => {
    const measure = () => {
      const button = element.current?.parentElement?.querySelector('[aria-expanded="true"]')?.getBoundingClientRect();
      const { innerWidth: windowWidth, innerHeight: windowHeight } = window;
      if (button) setStyle(place({ windowWidth, windowHeight, button }));
    };
    measure();
    const listening = new AbortController();
    window.addEventListener("resize", measure, { signal: listening.signal });
    window.addEventListener("scroll", measure, { capture: true, passive: true, signal: listening.signal });
    return () => listening.abort();
  }, [place]);
  return (
    <div
      {...menu}
      ref={element}
      role="menu"
      style={style}
      className={`fixed z-230 max-w-[calc(100vw-1.5rem)] overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 shadow-lg ${className}`}
    />
  );
}
