import { beginLongPress, type LongPress } from "./longPress";
import { createLongPressBindings, type LongPressProps, type PressTarget } from "./longPressBindings";
import { createLongPressClickGuard } from "./longPressClickGuard";
import { createLongPressTrace, type LongPressTrace } from "./longPressEngine";
import {
  findRefusal,
  noteAcceptedContact,
  type PressEvent,
  type Refusal,
  readContact,
  TOUCH_EVENT_AWAITED,
} from "./longPressInput";
import { type LongPressContext, type LongPressOptions, readDelay } from "./longPressOptions";
import { releasePointerAndTrace } from "./pointerCapture";

const SAME_CONTACT_MS = 120;
const UNCLAIMED_MARGIN_MS = 500;

/**
 * The one long press of the application, for any number of elements. One finger is one press, whatever events the browser
 * sends for it, and the click that may follow a long press never reaches the element:
 *
 *   finger seen ──> press begun, or refused ──> released ──> its click is swallowed for 900 ms
 */
export function createLongPressController<Context extends LongPressContext>(
  initialOptions: LongPressOptions<Context> = {},
) {
  let options = initialOptions;
  let press: LongPress<Context> | undefined;
  /** A finger that was seen, while no press has begun for it. */
  let unclaimed: { element: HTMLElement; trace: LongPressTrace } | undefined;
  let traces: LongPressTrace[] = [];
  const clickGuard = createLongPressClickGuard();
  const getProps = createLongPressBindings<Context>({ noteContact, start, blockContextMenu, noteRemoval });

  function noteContact(event: PressEvent, target: PressTarget<Context>): LongPressTrace {
    const { element } = target;
    const known = findKnownContact(event, element);
    if (known) {
      known.trace.record("secondary-contact", { event: event.type, reason: known.reason });
      return known.trace;
    }
    unclaimed?.trace.complete("superseded-contact");
    const contact = { element, trace: openTrace(event, target) };
    unclaimed = contact;
    setTimeout(() => {
      if (unclaimed !== contact || contact.trace.isComplete) return;
      contact.trace.record("contact-without-timer", { reason: "no-start-handler-claimed-contact" });
      contact.trace.complete("contact-without-timer");
    }, readDelay(options) + UNCLAIMED_MARGIN_MS);
    return contact.trace;
  }

  /** The finger that an earlier event has told of, if it is the same one. */
  function findKnownContact(event: PressEvent, element: HTMLElement) {
    if (press?.element === element) return { trace: press.trace, reason: "active-gesture" };
    const guardedTrace = event.type === "mousedown" && clickGuard.findTrace(element);
    if (guardedTrace) return { trace: guardedTrace, reason: "compatibility-event-after-fire" };
    if (unclaimed?.element !== element || unclaimed.trace.readElapsedMs() > SAME_CONTACT_MS) return undefined;
    return { trace: unclaimed.trace, reason: "same-physical-contact" };
  }

  function openTrace(event: PressEvent, { element, context }: PressTarget<Context>): LongPressTrace {
    const trace = createLongPressTrace(event, {
      source: options.source,
      context: element.dataset.quorviLongPressContext || context.context,
      pointerType: readContact(event).pointerType,
      delayTargetMs: readDelay(options),
    });
    traces = [...traces.filter(({ isComplete }) => !isComplete), trace];
    return trace;
  }

  function start(event: PressEvent, target: PressTarget<Context>, contactTrace: LongPressTrace): void {
    const contact = readContact(event);
    contactTrace.record("handler-entered", { event: event.type });
    const refusal = findRefusal(contact, {
      usesTouchEvents: target.usesTouchEvents,
      isPointerPressActive: press?.element === target.element && press.pressType === "pointer",
      delay: readDelay(options),
    });
    if (refusal) {
      noteRefusal(refusal, event, contactTrace);
      return;
    }
    if (unclaimed?.trace === contactTrace) unclaimed = undefined;
    press?.abandon("superseded-start");
    // The click of an earlier press would have come by now; the next one is this finger's own.
    clickGuard.disarm();
    noteAcceptedContact(contact);
    // The press that was replaced can have been on this same element: then its trace is closed.
    const trace = contactTrace.isComplete ? openTrace(event, target) : contactTrace;
    const getOptions = () => options;
    const onOver = () => {
      press = undefined;
    };
    press = beginLongPress(event, { target, contact, trace, getOptions, onOver, onWorkDone: clickGuard.arm });
    const calledAt = performance.now();
    options.onStart?.({ ...press.start, pressType: contact.pressType });
    trace.record("start-callback-returned", { durationMs: performance.now() - calledAt });
  }

  function noteRefusal({ reason, ageMs, guardMs }: Refusal, event: PressEvent, trace: LongPressTrace): void {
    if (guardMs) trace.record("mousedown-ignored", { reason: "coarse-pointer", ageMs, guardMs });
    trace.record("start-ignored", { event: event.type, reason });
    const isTouchAwaited = reason === TOUCH_EVENT_AWAITED && "pointerId" in event;
    if (isTouchAwaited) releasePointerAndTrace(event, trace, "pointerdown-capture");
    else if (unclaimed?.trace === trace) trace.complete(`start-ignored:${reason}`);
  }

  /** The browser's own menu would cover what the press opens. */
  function blockContextMenu(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    traces.at(-1)?.record("contextmenu-blocked", { event: event.type });
  }

  function noteRemoval(element: HTMLElement): void {
    if (press?.element === element) press.cancel("unmount");
  }

  return {
    /** The options apply from the next press on, the callbacks at once. */
    update(nextOptions: LongPressOptions<Context>): void {
      options = nextOptions;
    },
    getLongPressProps: (context: Context, ownOptions = options): LongPressProps => getProps(context, ownOptions),
    cancel: (reason = "manual", event?: Event) => press?.cancel(reason, event),
    /** Returns true if the click belongs to a press that has already done its work: then do nothing. */
    consumeClick: clickGuard.consumeClick,
    /** A press has just done its work, and its click may still come. */
    isLongPressed: clickGuard.isArmed,
    /** Ends whatever is going on. The elements stay bound as long as they are in the page. */
    dispose(): void {
      press?.cancel("unmount");
      press?.abandon("unmount");
      unclaimed?.trace.complete("unmount-before-handler");
      for (const trace of traces) trace.complete("unmount");
      clickGuard.disarm();
    },
  };
}
