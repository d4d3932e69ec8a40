import { use, useEffect } from "react";
import { ShownWindow } from "../shownWindow";

const DOUBLE_TAP_MS = 400;
const REACH_PX = 24;
/** Buttons whose place another one takes as soon as they are tapped say so themselves. */
const LAYER =
  '[data-quorvi-modal-backdrop], [data-quorvi-overlay-portal], [role="menu"], [role="listbox"], [data-quorvi-replaced-by-tap]';

/**
 * Many tap twice. Where the first tap opens or closes a dialog, a menu or a notice, the second would act on whatever lies there then:
 * add a product, or charge the sale. Two taps on the same layer, such as for two units, both count.
 */
export function useSecondTapGuard(): void {
  const view = use(ShownWindow);
  useEffect(() => {
    let first: { layer: Element | null; click: MouseEvent } | undefined;
    let isSecond = false;
    const getLayer = ({ target }: MouseEvent) => (target as Element).closest(LAYER);
    const swallow = (event: Event) => isSecond && event.stopImmediatePropagation();
    const guardPress = (press: PointerEvent) => {
      isSecond = first !== undefined && first.layer !== getLayer(press) && isNear(first.click, press);
      swallow(press);
    };
    const guardClick = (click: MouseEvent) => {
      // A click without a count comes from a keyboard.
      if (click.detail === 0) return;
      if (isSecond) click.preventDefault();
      else first = { layer: getLayer(click), click };
      swallow(click);
    };
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    view.addEventListener("pointerdown", guardPress, options);
    view.addEventListener("click", guardClick, options);
    // These are blocked too, since some buttons act before the click.
    for (const type of ["touchstart", "pointerup", "touchend"]) view.addEventListener(type, swallow, options);
    return () => listening.abort();
  }, [view]);
}

function isNear(first: MouseEvent, second: MouseEvent): boolean {
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp <= DOUBLE_TAP_MS && distance <= REACH_PX;
}
