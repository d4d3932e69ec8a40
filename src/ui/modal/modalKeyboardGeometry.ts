/*
 * Measures where a modal's field lies against the part of the screen that the keyboard leaves
 * free, and scrolls it there. The path runs from an event target to its editable element, then to
 * the nearest scrolling ancestor, then to a band cut down by the viewport, clipping ancestors and
 * pinned button bars, and ends in one change of scrollTop. The predicates for the compact layout
 * and the overflow check read the same keyboard state or page measurements but change nothing. No
 * state is kept between calls, so each result reflects the layout at that moment.
 */
import { findWholeField } from "../controls/fieldFaults";
import { computeKeyboardVisibleViewport, KEYBOARD_OPEN_PX } from "./keyboardMetrics";
import type { KeyboardViewportState } from "./keyboardViewportState";

/** The part of a modal that is visible above the keyboard, and how far to scroll so that the active field is in it. */
interface VisibleBounds {
  top: number;
  bottom: number;
  height: number;
}

const PHONE_WIDTH_PX = 767;
const TOP_MARGIN_PX = 18;
const BOTTOM_MARGIN_PX = 16;

const EDITABLE = [
  ...[
    "text",
    "search",
    "email",
    "tel",
    "url",
    "password",
    "number",
    "date",
    "time",
    "datetime-local",
    "month",
    "week",
  ].map((type) => `input[type="${type}"]:enabled:not([readonly])`),
  "input:not([type]):enabled:not([readonly])",
  "textarea:enabled:not([readonly])",
  "select:enabled",
  '[contenteditable="true"]',
  '[role="textbox"]',
].join(",");

export function getModalEditableTarget(target: EventTarget | null): HTMLElement | null {
  // The search goes upwards, so a focused element nested in an editable region yields the region
  // itself.
  return target instanceof Element ? target.closest<HTMLElement>(EDITABLE) : null;
}

export function isMobileModalViewport(): boolean {
  return window.innerWidth <= PHONE_WIDTH_PX;
}

export function isModalKeyboardCompactActive({ isKeyboardOpen, keyboardHeight }: KeyboardViewportState): boolean {
  // Any height above 0 counts, so this already holds while the keyboard is only partly up; the
  // confirmed variant also waits for a stable state.
  return isMobileModalViewport() && (isKeyboardOpen || keyboardHeight > 0);
}

export function isModalKeyboardCompactConfirmed(state: KeyboardViewportState): boolean {
  return state.isStable && isModalKeyboardCompactActive(state);
}

export function getVisibleViewportBounds(state: KeyboardViewportState, closedLayoutHeight: number): VisibleBounds {
  const { innerHeight } = window;
  const keyboardHeight = Math.max(0, state.keyboardHeight);
  // A bottom edge of 0 or less means that no measured region is there, and the band is computed
  // from the keyboard height instead.
  const region =
    state.visibleViewportBottom > 0
      ? { top: state.visibleViewportTop, height: state.visibleViewportHeight }
      : computeKeyboardVisibleViewport({
          innerHeight,
          keyboardHeight,
          keyboardOpen: keyboardHeight > KEYBOARD_OPEN_PX,
          closedLayoutHeight,
        });
  // The band ends at the window's edge and never has a negative height: top 100 and height 700 in
  // a window of 740 give bottom 740 and height 640.
  const bottom = Math.max(region.top, Math.min(innerHeight, region.top + region.height));
  return { top: region.top, bottom, height: bottom - region.top };
}

/** Whether the content is too tall for the band above the keyboard. */
export function getModalKeyboardOverflow(
  panel: HTMLElement | null,
  availableHeight: number,
  rememberedHeaderHeight: number,
): boolean {
  const body = panel?.querySelector<HTMLElement>(".quorvi-modal-body");
  if (!panel || !body || availableHeight <= 0) return false;
  const header = panel.querySelector<HTMLElement>("[data-quorvi-modal-header]");
  const border = panel.offsetHeight - panel.clientHeight;
  // The larger height counts, so a header that is currently lower or absent does not make the
  // content seem to fit.
  const headerHeight = Math.max(rememberedHeaderHeight, header?.offsetHeight ?? 0);
  const needed = border + headerHeight + Math.max(body.scrollHeight, body.offsetHeight);
  // A max-height of "none" parses to NaN, which becomes no limit at all.
  const maxHeight = Number.parseFloat(getComputedStyle(panel).maxHeight) || Number.POSITIVE_INFINITY;
  // Two pixels of tolerance absorb rounding: 458 px needed in 456 px still fit, in 455 px they do
  // not.
  return needed > Math.min(availableHeight, maxHeight) + 2;
}

export function revealEditableInsideModal(
  field: HTMLElement,
  panel: HTMLElement,
  state: KeyboardViewportState,
  closedLayoutHeight: number,
): void {
  const container = findScrollContainer(field, panel);
  const room = container.scrollHeight - container.clientHeight;
  // With 8 px or less to scroll, moving the container would gain next to nothing.
  if (room <= 8) return;
  const band = getVisibleBand(container, panel, field, getVisibleViewportBounds(state, closedLayoutHeight));
  const whole = findWholeField(field).getBoundingClientRect();
  // The whole field is shown if it fits the band below the top margin; if it is too tall, the
  // editable element alone decides.
  const box = whole.height < band.bottom - band.top - TOP_MARGIN_PX ? whole : field.getBoundingClientRect();
  // Without a keyboard, the field is only hidden if somebody scrolled on, who must not be brought back.
  if (!state.isKeyboardOpen && !overlaps(box, container.getBoundingClientRect())) return;
  const tenth = Math.round(0.1 * (window.innerHeight || 640));
  // Without a keyboard the margin is a tenth of the window, kept within 68 to 120 px: 740 gives
  // 74, and 600 gives 68 rather than 60.
  const bottomMargin = state.isKeyboardOpen ? BOTTOM_MARGIN_PX : Math.min(120, Math.max(68, tenth));
  const below = box.bottom - (band.bottom - bottomMargin);
  const above = box.top - (band.top + TOP_MARGIN_PX);
  // A bottom edge that is too low wins over a top edge that is too high. In a band from 0 to 400
  // with the keyboard open, a box from 390 to 430 gives 430 - 384 = 46, so the content scrolls on
  // by 46 px; a box whose top is at 5 gives 5 - 18 = -13 and scrolls back.
  const shift = below > 0 ? below : Math.min(0, above);
  if (Math.abs(shift) <= 1) return;
  container.scrollTop = Math.min(room, Math.max(0, container.scrollTop + Math.ceil(shift)));
}

const overlaps = (box: DOMRect, frame: DOMRect) => box.bottom > frame.top && box.top < frame.bottom;

function findScrollContainer(field: HTMLElement, panel: HTMLElement): Element {
  // Starting at the parent keeps a long textarea from being taken as its own container. The panel
  // is the last element tried, because contains is true for the element itself.
  for (let element: Element | null = field.parentElement; element && panel.contains(element); ) {
    const canScroll = element.scrollHeight > element.clientHeight + 8;
    if (canScroll && /auto|scroll|overlay/.test(getComputedStyle(element).overflowY)) return element;
    element = element.parentElement;
  }
  return panel.querySelector("[data-quorvi-modal-body]") ?? panel;
}

/** The visible part: inside everything that clips the content, and above the bar of buttons at its bottom. */
function getVisibleBand(container: Element, panel: HTMLElement, field: HTMLElement, bounds: VisibleBounds) {
  let { top, bottom } = bounds;
  for (let element: Element | null = container; element && panel.contains(element); element = element.parentElement) {
    // The container always limits the band; its ancestors do so only if their overflow cuts
    // content off.
    if (element !== container && !/auto|scroll|hidden|clip|overlay/.test(getComputedStyle(element).overflowY)) continue;
    const box = element.getBoundingClientRect();
    top = Math.max(top, box.top);
    bottom = Math.min(bottom, box.bottom);
  }
  const bars = panel.querySelectorAll('[data-quorvi-modal-actions="true"], [data-quorvi-modal-footer="true"]');
  for (const bar of bars) {
    const box = bar.getBoundingClientRect();
    const isPinned = /sticky|fixed/.test(getComputedStyle(bar).position);
    // Only a pinned bar that reaches the band's lower edge covers content: a bar from 440 to 500
    // in a band ending at 500 moves the end to 440. A bar that holds the field is left out, as the
    // field could never be above it.
    if (isPinned && !bar.contains(field) && box.top > top && box.bottom >= bottom - 1)
      bottom = Math.min(bottom, box.top);
  }
  return { top, bottom };
}
