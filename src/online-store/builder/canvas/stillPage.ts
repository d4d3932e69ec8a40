import { type MouseEvent, type RefObject, type SyntheticEvent, useEffect, useRef } from "react";

const TOOLS = "[data-premium-builder-section-tools]";
const PREVIEW_LINKS = "[data-premium-builder-preview-link]";
const TAB_STOPS = "a, button, input, select, textarea, summary, [tabindex='0']";

const stop = (event: SyntheticEvent) => {
  event.preventDefault();
  event.stopPropagation();
};

/**
 * Handlers for a page that is only looked at: its links lead nowhere, its buttons do nothing and its fields take no
 * letters. A press on the page still takes the focus from a field outside it, as any other press does.
 */
export const stillPage = {
  onAuxClickCapture: stop,
  onSubmitCapture: stop,
  onDragStartCapture: stop,
  onMouseDownCapture(event: MouseEvent<HTMLElement>) {
    if ((event.target as Element).closest(TOOLS)) return;
    event.preventDefault();
    event.currentTarget.focus({ preventScroll: true });
  },
};

/** Keeps the keyboard from stopping at links, buttons and fields that do nothing. */
export function useFewTabStops(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (!page.current) return;
    const pass = (root: Element) => {
      for (const element of [root, ...root.querySelectorAll(TAB_STOPS)]) {
        if (element.matches(TAB_STOPS) && !element.closest(`${TOOLS}, ${PREVIEW_LINKS}`)) {
          element.setAttribute("tabindex", "-1");
        }
      }
    };
    pass(page.current);
    const observer = new MutationObserver((changes) => {
      for (const { addedNodes } of changes) {
        for (const node of addedNodes) if (node.nodeType === Node.ELEMENT_NODE) pass(node as Element);
      }
    });
    observer.observe(page.current, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [page]);
}

/**
 * Scrolls to the top when another page is opened, and to a section that was selected elsewhere as soon as the page has
 * it.
 */
export function useSelectionInSight(page: RefObject<HTMLElement | null>, pageId: string, selectedId: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another place
  useEffect(() => {
    page.current?.ownerDocument.scrollingElement?.scrollTo({ top: 0, behavior: "instant" });
  }, [page, pageId]);
  const shown = useRef("");
  useEffect(() => {
    const place = `${pageId} ${selectedId}`;
    if (shown.current === place) return;
    const section = selectedId && page.current?.ownerDocument.getElementById(`builder-section-${selectedId}`);
    if (selectedId && !section) return;
    shown.current = place;
    if (!section) return;
    const { height } = section.getBoundingClientRect();
    if (height > 0 && !isInSight(section)) section.scrollIntoView({ block: "start", behavior: "smooth" });
  });
  useSteadySelection(page, selectedId);
}

/**
 * Keeps the selected section in sight. Another screen and the tools below the page lay it out anew while somebody works
 * on it, and in several steps: its parts learn of their new width one after the other.
 */
function useSteadySelection(page: RefObject<HTMLElement | null>, selectedId: string): void {
  useEffect(() => {
    const surface = page.current;
    const view = surface?.ownerDocument.defaultView;
    if (!view || !selectedId) return;
    const measure = () => `${view.innerWidth} ${view.innerHeight} ${surface.clientHeight}`;
    let size = measure();
    let wasInSight = true;
    const look = (isResized: boolean) => {
      const section = view.document.getElementById(`builder-section-${selectedId}`);
      if (!section) return;
      const isSameLayout = size === measure();
      size = measure();
      if (isSameLayout) wasInSight = isInSight(section);
      else if (wasInSight && (isResized || !isInSight(section))) {
        const isAbove = section.getBoundingClientRect().bottom < 0;
        section.scrollIntoView({ block: isAbove ? "start" : "nearest" });
      }
    };
    const scroll = () => look(false);
    const resize = () => look(true);
    const observer = new ResizeObserver(scroll);
    observer.observe(surface);
    view.addEventListener("scroll", scroll, { passive: true });
    view.addEventListener("resize", resize);
    return () => {
      observer.disconnect();
      view.removeEventListener("scroll", scroll);
      view.removeEventListener("resize", resize);
    };
  }, [page, selectedId]);
}

/** A section only counts as visible when this much of it is in sight: nobody could recognise it by its edge. */
const ENOUGH_PX = 120;

function isInSight(section: HTMLElement): boolean {
  const windowHeight = section.ownerDocument.defaultView?.innerHeight ?? 0;
  const { top, bottom, height } = section.getBoundingClientRect();
  return Math.min(bottom, windowHeight) - Math.max(top, 0) >= Math.min(height, ENOUGH_PX);
}
