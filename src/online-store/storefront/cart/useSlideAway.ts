import { type RefObject, useLayoutEffect } from "react";

/** Who closes a drawer goes on at once. What they see of it slides away beside them, as a picture that nobody can touch. */
export function useSlideAway(content: RefObject<HTMLElement | null>, className: string): void {
  useLayoutEffect(() => {
    const drawer = content.current?.closest<HTMLElement>("[data-quorvi-modal-backdrop]");
    return () => {
      queueMicrotask(() => {
        // Another drawing of the same drawer, and not its end.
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
