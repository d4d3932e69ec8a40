import { type RefObject, useLayoutEffect } from "react";

/** Closes a drawer at once, so that the buyer can go on. A copy that can't be pressed slides away instead of it. */
export function useSlideAway(content: RefObject<HTMLElement | null>, className: string): void {
  useLayoutEffect(() => {
    const drawer = content.current?.closest<HTMLElement>("[data-quorvi-modal-backdrop]");
    return () => {
      queueMicrotask(() => {
        // If the drawer is still in the page, it was only redrawn and not closed.
        if (!drawer || drawer.isConnected || matchMedia("(prefers-reduced-motion: reduce)").matches) return;
        const picture = drawer.cloneNode(true) as HTMLElement;
        picture.classList.add(className);
        picture.inert = true;
        picture.ariaHidden = "true";
        picture.addEventListener("animationend", () => picture.remove());
        document.body.append(picture);
      });
    };
  }, [content, className]);
}
