import { useCallback, useEffect, useRef, useState } from "react";
import { decodePathSegment } from "../../core/settings/storeAddresses";

export type ShowSection = (anchor: string, behavior?: ScrollBehavior) => void;

/** The anchor at the beginning of each page. */
export const PAGE_START = "#premium-store-top";

/**
 * Scrolls to a section by its anchor, at first to the one in the address. This happens after drawing, since the page
 * may not have drawn the section yet, and a menu that closes after a press on its link restores the page's former
 * position.
 */
export function useSectionInSight(): ShowSection {
  const [wanted, setWanted] = useState<{ anchor: string; behavior?: ScrollBehavior }>({ anchor: location.hash });
  const shown = useRef<typeof wanted>(undefined);
  useEffect(() => {
    if (shown.current === wanted || !wanted.anchor) return;
    const target = document.getElementById(decodePathSegment(wanted.anchor.slice(1)));
    if (!target) return;
    const section = findDrawnPlace(target);
    shown.current = wanted;
    // Waits until newly drawn lists have the height of all their rows.
    requestAnimationFrame(() => {
      // Over long distances, lists draw their rows on the way and change their height, so a smooth scroll would end in
      // the wrong place.
      const isNear = Math.abs(section.getBoundingClientRect().top) < 2 * window.innerHeight;
      section.scrollIntoView({ block: "start", behavior: isNear ? wanted.behavior : "instant" });
    });
  });
  return useCallback((anchor, behavior) => setWanted({ anchor, behavior }), []);
}

/**
 * A section that has nothing to show, such as categories in a store without any, is hidden, as are those that the owner
 * hides on this kind of screen: what follows stands there.
 */
function findDrawnPlace(target: Element): Element {
  const section = target.closest(".premium-section");
  if (!section || getComputedStyle(section).display !== "none") return target;
  const next = section.nextElementSibling ?? document.querySelector("#builder-section-footer");
  return next ? findDrawnPlace(next) : target;
}
