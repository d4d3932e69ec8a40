import { type RefObject, useEffect, useEffectEvent } from "react";
import { findEditable } from "../ui/controls/findEditable";
import { isDialogOpen, isUnderDialog } from "../ui/modal/openDialogs";
import { giveFocusBack } from "../ui/modal/useKeysInside";

/**
 * The counter by keyboard alone. Whoever is done with something lets go of the focus, and each key then begins the next:
 *
 *     a letter or "/"  ──> a search by name
 *     a digit          ──> what the customer hands over; Tab leads on to the charge
 *     a reader's code  ──> its product, wherever the focus is
 *
 * These are whole sales:
 *
 *     scan, scan, scan, 20000, Tab, Enter
 *     arroz, Enter, 5000, Tab, Enter
 *     huevo, Enter, arrows, Enter, 5000, Tab, Enter
 *
 * Enter by itself charges nothing: a code whose beginning the reader lost ends with it too.
 */
export function useCounterKeys(): void {
  useEffect(() => {
    const follow = (event: KeyboardEvent) => {
      if (hasModifier(event)) return;
      const field = findEditable(event.target);
      // Otherwise the next Enter would press the last pressed button.
      const isCash = !field && /^\d$/.test(event.key);
      // In a form, Enter sends the form. The search and the list of customers handle it themselves.
      const isEntered = event.key === "Enter" && !event.defaultPrevented;
      if (isCash || (isEntered && field instanceof HTMLInputElement && !field.form)) letGo();
    };
    window.addEventListener("keydown", follow);
    return () => window.removeEventListener("keydown", follow);
  }, []);
}

/** A window that is open goes on with its own. Tab starts where the focus was. */
export function letGo(): void {
  if (!isDialogOpen() && document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** When a product went from the list into the cart. */
export function leaveSearch(search: string): void {
  // Somebody who goes through all products continues from there.
  if (!search.trim()) return;
  // After a typed code, the next code follows.
  if (/\p{L}/u.test(search)) letGo();
  else giveFocusBack([...document.querySelectorAll("[data-quorvi-pos-search]")].at(-1) ?? null);
}

/** Hears the keys that no field takes, for an element that no window covers. */
export function useFreeKeys(element: RefObject<Element | null>, take: (event: KeyboardEvent) => void): void {
  const follow = useEffectEvent((event: KeyboardEvent) => {
    if (hasModifier(event) || event.defaultPrevented || findEditable(event.target)) return;
    if (element.current && !isUnderDialog(element.current)) take(event);
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => follow(event);
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, []);
}

const hasModifier = ({ ctrlKey, altKey, metaKey }: KeyboardEvent) => ctrlKey || altKey || metaKey;

/** Tab after an amount. While nothing can be charged it leads on as everywhere. */
export function leadToCharge(event: Pick<KeyboardEvent, "key" | "shiftKey" | "preventDefault">): void {
  if (event.key !== "Tab" || event.shiftKey) return;
  const button = document.querySelector<HTMLButtonElement>("[data-quorvi-pos-charge]:enabled");
  if (!button) return;
  event.preventDefault();
  button.focus();
}
