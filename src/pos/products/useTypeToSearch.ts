import { type RefObject, useEffect } from "react";
import { useUndoScan } from "../../ui/scanner/useUndoScan";
import { usePosStores } from "../state/PosSaleProvider";

/** Letters and "/" begin a new search from wherever nobody writes. Digits don't: they count the customer's cash. */
export function useTypeToSearch(field: RefObject<HTMLInputElement | null>): void {
  const { sale } = usePosStores();
  useUndoScan(
    () => ({ productSearch: sale.getState().productSearch, hadFocus: document.activeElement === field.current }),
    ({ productSearch, hadFocus }) => {
      sale.setState({ productSearch });
      // The next digits are cash again.
      if (!hadFocus) field.current?.blur();
    },
  );
  useEffect(() => {
    const follow = (event: KeyboardEvent) => {
      const { key, target, ctrlKey, altKey, metaKey } = event;
      const isWanted = key === "/" || /^\p{L}$/u.test(key);
      if (!isWanted || ctrlKey || altKey || metaKey || event.defaultPrevented || isWriting(target)) return;
      if (!field.current || isBehindDialog(field.current)) return;
      // The letter itself goes into the field, which has the focus by then.
      if (key === "/") event.preventDefault();
      field.current.focus();
    };
    window.addEventListener("keydown", follow);
    return () => window.removeEventListener("keydown", follow);
  }, [field]);
}

function isWriting(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches("input, textarea, select, [contenteditable='true']");
}

function isBehindDialog(field: Element): boolean {
  const dialogs = document.querySelectorAll("[aria-modal='true']");
  const newest = dialogs[dialogs.length - 1];
  return newest !== undefined && !newest.contains(field);
}
