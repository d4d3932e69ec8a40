import { type RefObject, useEffect, useEffectEvent, useState } from "react";

interface OpenPanel {
  element: HTMLElement;
  /** Does nothing while the modal can't be closed. */
  close: () => void;
}

/** Open modals, the newest last. Only that one hears the keys, and what was typed in the others stays. */
const openPanels: OpenPanel[] = [];

/** What had the focus before each modal opened. */
const openers = new WeakMap<Element, Element>();

/** The element, or what had the focus before the modal with which it has gone: another may have taken that one's place. */
function findStaying(element: Element | undefined): Element | null {
  // Two modals that opened together can lead to each other.
  const gone = new Set<Element>();
  let found = element;
  while (found && !found.isConnected && !gone.has(found)) {
    gone.add(found);
    const panel = found.closest('[aria-modal="true"]');
    found = panel ? openers.get(panel) : undefined;
  }
  return found?.isConnected ? found : null;
}

/** Tab stays inside while the modal is open, Escape closes it, and afterwards the focus is back where it was. */
export function useKeysInside(panelRef: RefObject<HTMLElement | null>, onClose: (() => void) | undefined): void {
  // Read before a field inside takes the focus.
  const [focusedBefore] = useState(() => document.activeElement);
  const close = useEffectEvent(() => onClose?.());
  useEffect(() => {
    const element = panelRef.current;
    if (!element) return;
    const focused = document.activeElement;
    const takesFocus = !element.contains(focused);
    // A button loses the focus while its work runs. The modal that it stood in has given it back by now.
    const opener = focusedBefore === document.body && takesFocus ? focused : focusedBefore;
    if (opener && !openers.has(element)) openers.set(element, opener);
    if (takesFocus) element.focus({ preventScroll: true });
    const stopListening = listenForKeys({ element, close: () => close() });
    return () => {
      stopListening();
      const isFocusLost = !element.isConnected && document.activeElement === document.body;
      if (isFocusLost) giveFocusBack(findStaying(openers.get(element)));
    };
  }, [panelRef, focusedBefore]);
}

function listenForKeys(panel: OpenPanel): () => void {
  if (!openPanels.length) window.addEventListener("keydown", handleKey);
  openPanels.push(panel);
  return () => {
    openPanels.splice(openPanels.indexOf(panel), 1);
    if (!openPanels.length) window.removeEventListener("keydown", handleKey);
  };
}

function handleKey(event: KeyboardEvent): void {
  const newest = openPanels.at(-1);
  if (!newest || event.defaultPrevented) return;
  if (event.key === "Tab") keepFocusInside(newest.element, event);
  if (event.key !== "Escape") return;
  event.preventDefault();
  newest.close();
}

const FOCUSABLE =
  ':is(a[href], button, input, select, textarea, [tabindex], [contenteditable="true"]):not(:disabled, [tabindex="-1"])';

function keepFocusInside(panel: HTMLElement, event: KeyboardEvent): void {
  const stops = [...panel.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((stop) => stop.offsetParent !== null);
  const [first, last] = [stops[0] ?? panel, stops.at(-1) ?? panel];
  const focused = document.activeElement;
  const isAtEdge = event.shiftKey ? focused === first || focused === panel : focused === last;
  if (panel.contains(focused) && !isAtEdge) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
}

/** Gives the focus back to what had it before this place opened, unless something else has it by then. */
export function useFocusReturn(): void {
  const [focusedBefore] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (document.activeElement === document.body) giveFocusBack(findStaying(focusedBefore ?? undefined));
    },
    [focusedBefore],
  );
}

/** Returns the focus, except on a phone, where a text field would open the on-screen keyboard again. */
export function giveFocusBack(element: Element | null): void {
  const opensKeyboard =
    element?.matches("input, textarea, [contenteditable]") && matchMedia("(pointer: coarse)").matches;
  if (element instanceof HTMLElement && !opensKeyboard) element.focus({ preventScroll: true });
}
