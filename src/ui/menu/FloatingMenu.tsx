import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef, useState } from "react";

/** What a menu's position depends on. */
export interface MenuSpace<Edge extends keyof DOMRect = keyof DOMRect> {
  windowWidth: number;
  windowHeight: number;
  button: Pick<DOMRect, Edge>;
}

export interface MeasuredMenuSpace<Edge extends keyof DOMRect = keyof DOMRect> extends MenuSpace<Edge> {
  /** The menu's full height. */
  menuHeight: number;
  menuWidth: number;
}

interface FloatingMenuProps extends ComponentProps<"div"> {
  place: (space: MeasuredMenuSpace) => CSSProperties;
  /** The button, for a menu that is drawn elsewhere. */
  opener?: Element;
  /** Class with the stacking level. */
  zIndex?: string;
}

/** A menu above everything, beside the button that opened it. It moves along with the page. */
export function FloatingMenu({ place, opener, zIndex = "z-230", className = "", ...menu }: FloatingMenuProps) {
  const element = useRef<HTMLDivElement>(null);
  const [style, setStyle] = useState<CSSProperties>();
  useLayoutEffect(() => {
    const measure = () => {
      const menu = element.current;
      const button = opener ?? menu?.parentElement?.querySelector('[aria-expanded="true"]');
      if (!menu || !button) return;
      const { innerWidth: windowWidth, innerHeight: windowHeight } = window;
      const menuHeight = menu.scrollHeight + menu.offsetHeight - menu.clientHeight;
      const { offsetWidth: menuWidth } = menu;
      setStyle(place({ windowWidth, windowHeight, menuHeight, menuWidth, button: button.getBoundingClientRect() }));
    };
    measure();
    const listening = new AbortController();
    window.addEventListener("resize", measure, { signal: listening.signal });
    window.addEventListener("scroll", measure, { capture: true, passive: true, signal: listening.signal });
    return () => listening.abort();
  }, [place, opener]);
  const maxHeight = style?.maxHeight;
  // A phone's keyboard leaves a menu little room, and opens for a field in it.
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (maxHeight && element.current?.contains(focused)) focused?.scrollIntoView({ block: "nearest" });
  }, [maxHeight]);
  return (
    <div
      role="menu"
      {...menu}
      ref={element}
      style={style}
      className={`fixed ${zIndex} max-w-[calc(100vw-1.5rem)] overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 text-ink shadow-lg ${className}`}
    />
  );
}
