import "./longPress.css";
import type { LongPressTrace } from "./longPressEngine";
import { hasPointerEvents, isCoarsePointerEnvironment, type PressEvent } from "./longPressInput";
import { DEFAULT_CANCEL_PX, DEFAULT_DELAY_MS, type LongPressContext, type LongPressOptions } from "./longPressOptions";

/** Spread them on the element that takes the press. For an element that no component draws, call `ref` yourself. */
export interface LongPressProps {
  ref(element: HTMLElement | null): (() => void) | undefined;
  "data-quorvi-long-press-target": string;
  "data-quorvi-long-press-delay-ms": number;
  "data-quorvi-long-press-cancel-px": number;
  "data-quorvi-long-press-touch"?: "native";
}

/** The element under the finger, and what the press on it is about. */
export interface PressTarget<Context> {
  element: HTMLElement;
  context: Context;
  /** True if touch events drive the press, and the browser does nothing with the finger. */
  usesTouchEvents: boolean;
}

interface PressHandlers<Context> {
  /** Hears of a finger before anything else can stop the event. */
  noteContact(event: PressEvent, target: PressTarget<Context>): LongPressTrace;
  start(event: PressEvent, target: PressTarget<Context>, trace: LongPressTrace): void;
  blockContextMenu(event: Event): void;
  /** The element is no longer in the page. */
  noteRemoval(element: HTMLElement): void;
}

interface Binding<Context> {
  context: Context;
  ref: LongPressProps["ref"];
}

export function createLongPressBindings<Context extends LongPressContext>(handlers: PressHandlers<Context>) {
  /** One binding for each context with an id, so that redrawing a long list binds none of its elements again. */
  const bindings = new Map<string, Binding<Context>>();

  function getLongPressProps(context: Context, options: LongPressOptions<Context>): LongPressProps {
    const { source, delay, cancelDistance, preferNativeTouchOnCoarsePointer = false } = options;
    const usesTouchEvents = preferNativeTouchOnCoarsePointer && isCoarsePointerEnvironment();
    return {
      ref: getBinding(context, usesTouchEvents).ref,
      "data-quorvi-long-press-target": source || "long-press",
      "data-quorvi-long-press-delay-ms": delay || DEFAULT_DELAY_MS,
      "data-quorvi-long-press-cancel-px": cancelDistance ?? DEFAULT_CANCEL_PX,
      ...(preferNativeTouchOnCoarsePointer && { "data-quorvi-long-press-touch": "native" }),
    };
  }

  function getBinding(context: Context, usesTouchEvents: boolean): Binding<Context> {
    const key = context.id && [usesTouchEvents, context.context, context.id].join(":");
    const known = key && bindings.get(key);
    if (known) return Object.assign(known, { context });
    const binding: Binding<Context> = {
      context,
      ref(element) {
        if (!element) return undefined;
        if (key) bindings.set(key, binding);
        const stopListening = listen(element, () => ({ element, context: binding.context, usesTouchEvents }), handlers);
        return () => {
          stopListening();
          if (key) bindings.delete(key);
          // React calls this just before it removes the element, and also when it only binds it anew.
          queueMicrotask(() => {
            if (!element.isConnected) handlers.noteRemoval(element);
          });
        };
      },
    };
    if (key) bindings.set(key, binding);
    return binding;
  }

  return getLongPressProps;
}

function listen<Context>(
  element: HTMLElement,
  readTarget: () => PressTarget<Context>,
  handlers: PressHandlers<Context>,
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const { usesTouchEvents } = readTarget();
  const passive = !usesTouchEvents;
  for (const type of ["pointerdown", "touchstart", "mousedown"] as const) {
    let trace: LongPressTrace | undefined;
    const note = (event: PressEvent) => {
      trace = element.matches(":disabled") ? undefined : handlers.noteContact(event, readTarget());
    };
    const start = (event: PressEvent) => {
      if (usesTouchEvents && type === "touchstart" && event.cancelable) event.preventDefault();
      if (trace) handlers.start(event, readTarget(), trace);
    };
    element.addEventListener(type, note, { capture: true, passive, signal });
    const isOnlyNoted = type === "touchstart" && !usesTouchEvents && hasPointerEvents();
    if (!isOnlyNoted) element.addEventListener(type, start, { passive, signal });
  }
  element.addEventListener("contextmenu", handlers.blockContextMenu, { signal });
  return () => listening.abort();
}
