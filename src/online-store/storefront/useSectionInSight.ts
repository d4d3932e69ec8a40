import { useCallback, useEffect, useRef, useState } from "react";
import { decodePathSegment } from "../../core/settings/storeAddresses";

export type ShowSection = (anchor: string, behavior?: ScrollBehavior) => void;

/** Names the beginning of each of the store's pages. */
export const PAGE_START = "#premium-store-top";

/**
 * Scrolls to a section by its anchor, at first to the one in the address. That happens after a drawing: the page may have yet
 * to draw the section, and a menu in which its link was tapped puts the page back to its old place while it closes.
 */
export function useSectionInSight(): ShowSection {
  const [wanted, setWanted] = useState<{ anchor: string; behavior?: ScrollBehavior }>({ anchor: location.hash });
  const shown = useRef<typeof wanted>(undefined);
  useEffect(() => {
    if (shown.current === wanted || !wanted.anchor) return;
    const section = document.getElementById(decodePathSegment(wanted.anchor.slice(1)));
    if (!section) return;
    shown.current = wanted;
    // Lists that were drawn with it have yet to take the height of all their rows.
    requestAnimationFrame(() => {
      // On a long way there lists draw their rows and change their height: a smooth one would end beside its aim.
      const isNear = Math.abs(section.getBoundingClientRect().top) < 2 * window.innerHeight;
      section.scrollIntoView({ block: "start", behavior: isNear ? wanted.behavior : "instant" });
    });
  });
  return useCallback((anchor, behavior) => setWanted({ anchor, behavior }), []);
}
