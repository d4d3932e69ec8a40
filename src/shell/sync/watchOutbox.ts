import { LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";

const LOOK_AFTER_MS = 200;

/** Looks now, and soon after each change of the outbox. */
export function watchOutbox(look: () => unknown): () => void {
  look();
  return followOutbox(look);
}

/** Once for several changes, for a sale alone makes some. */
export function followOutbox(look: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lookSoon = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      look();
    }, LOOK_AFTER_MS);
  };
  window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, lookSoon);
  return () => {
    clearTimeout(timer);
    window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, lookSoon);
  };
}
