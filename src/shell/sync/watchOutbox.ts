import { LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";

const LOOK_AFTER_MS = 200;

/** Looks now, and soon after each change of the outbox. */
export function watchOutbox(look: () => unknown): () => void {
  look();
  return followOutbox(look);
}

/**
 * Once for several changes, for a sale alone makes some. While a long queue is being sent, a look that takes a second is
 * followed by a second's rest.
 */
export function followOutbox(look: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let restMs = LOOK_AFTER_MS;
  let isLooking = false;
  let hasChanged = false;
  let isStopped = false;

  const lookSoon = () => {
    hasChanged = true;
    if (!isLooking && !isStopped) timer ??= setTimeout(lookNow, restMs);
  };
  const lookNow = async () => {
    timer = undefined;
    hasChanged = false;
    isLooking = true;
    const begun = performance.now();
    try {
      await look();
    } finally {
      restMs = Math.max(LOOK_AFTER_MS, performance.now() - begun);
      isLooking = false;
      if (hasChanged) lookSoon();
    }
  };
  window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, lookSoon);
  return () => {
    isStopped = true;
    clearTimeout(timer);
    window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, lookSoon);
  };
}
