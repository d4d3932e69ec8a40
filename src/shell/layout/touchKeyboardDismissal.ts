/**
 * On a touch screen the keyboard covers half of the page. It closes when somebody scrolls on or taps elsewhere, but not
 * while they move about in the window or the long text that they are typing in.
 */
const FIELD = 'input, textarea, [contenteditable="true"], .quorvi-rich-editor';
/**
 * The fields that can scroll within themselves. A one-line input is missing here, so swiping on it
 * can close the keyboard.
 */
const LONG_TEXT = 'textarea, [contenteditable="true"], .quorvi-rich-editor';
const MODAL = ".quorvi-modal-panel";
const KEEPS_KEYBOARD = '[data-quorvi-preserve-keyboard="true"]';
const TOOLBAR = ".quorvi-editor-toolbar";

const INPUTS_WITHOUT_TEXT = "button checkbox color file hidden radio range reset submit".split(" ");

/**
 * A swipe must exceed SWIPE_PX up or down and stay below STRAIGHT_PX sideways: 60 by 10 px counts,
 * 58 by 10 or 60 by 42 doesn't.
 */
const SWIPE_PX = 58;
const STRAIGHT_PX = 42;
const SCROLLS_PX = 8;

/**
 * Returns the function that removes the listeners. The pointer is asked about once, here; without
 * a coarse one nothing is installed and the returned function does nothing.
 */
export function installTouchKeyboardDismissal(): () => void {
  if (!window.matchMedia("(pointer: coarse)").matches) return () => {};
  // Shared by the two touch handlers. It is emptied once a swipe has closed the keyboard, so the
  // rest of that movement does nothing.
  let start: { x: number; y: number; target: EventTarget | null } | undefined;

  const beginSwipe = ({ touches: [touch], target }: TouchEvent) => {
    start = touch && { x: touch.clientX, y: touch.clientY, target };
  };
  const followSwipe = ({ touches: [touch] }: TouchEvent) => {
    const field = getFocusedField();
    // Judged by where the finger went down, not by what lies under it now.
    if (!start || !touch || !field || belongsToField(start.target, field)) return;
    const isVertical = Math.abs(touch.clientX - start.x) < STRAIGHT_PX;
    if (!isVertical || Math.abs(touch.clientY - start.y) <= SWIPE_PX) return;
    field.blur();
    start = undefined;
  };
  const leaveField = ({ target }: PointerEvent) => {
    const field = getFocusedField();
    if (!field || !(target instanceof Element) || sharesParent(MODAL, target, field)) return;
    if (target === field || target.closest([FIELD, TOOLBAR, KEEPS_KEYBOARD].join())) return;
    // Lets the tap's own handling finish first: if the focus has moved on by then, it isn't taken
    // away from its new place.
    setTimeout(() => {
      if (document.activeElement === field) field.blur();
    });
  };

  // The handlers don't call preventDefault, and passive tells the browser that it needn't wait for
  // them before scrolling.
  const passive = { passive: true };
  window.addEventListener("touchstart", beginSwipe, passive);
  window.addEventListener("touchmove", followSwipe, passive);
  window.addEventListener("pointerup", leaveField, passive);
  return () => {
    window.removeEventListener("touchstart", beginSwipe);
    window.removeEventListener("touchmove", followSwipe);
    window.removeEventListener("pointerup", leaveField);
  };
}

function getFocusedField(): HTMLElement | null {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement)) return null;
  // An input counts unless its type is on the list; another element counts if it is editable or
  // lies within a long text.
  const takesText =
    focused instanceof HTMLInputElement
      ? !INPUTS_WITHOUT_TEXT.includes(focused.type)
      : focused.isContentEditable || focused.closest(LONG_TEXT) !== null;
  return takesText ? focused : null;
}

/**
 * Spares a swipe that begins in any long text overflowing by more than SCROLLS_PX, even one
 * without the focus, or in the same modal or keyboard-keeping area as the field.
 */
function belongsToField(target: EventTarget | null, field: HTMLElement): boolean {
  if (!(target instanceof Element)) return false;
  const text = target.closest(LONG_TEXT);
  const scrolls = text !== null && text.scrollHeight > text.clientHeight + SCROLLS_PX;
  return scrolls || sharesParent(MODAL, target, field) || sharesParent(KEEPS_KEYBOARD, target, field);
}

/**
 * Two elements that both lie outside such a parent share none: without the null check, null would
 * equal null and no swipe on the bare page would close anything.
 */
function sharesParent(selector: string, one: Element, other: Element): boolean {
  const parent = one.closest(selector);
  return parent !== null && parent === other.closest(selector);
}
