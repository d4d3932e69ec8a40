/*
 * Safari keeps a page that somebody leaves, with its unfinished transactions, and every later page waits for them: no sale
 * could be saved until the tab is closed. So they are called off, and what comes later waits until the page is back.
 */

const running = new Set<IDBTransaction>();
const calledOff = new WeakSet<IDBTransaction>();
const listeners = new WeakMap<IDBTransaction, (reason: PageLeft) => void>();
let returning: Promise<unknown> | undefined;

/** Somebody left the page before this was finished. Nothing of it was written. */
export class PageLeft extends Error {
  constructor() {
    super("page-left");
  }
}

export const isCalledOff = (transaction: IDBTransaction) => calledOff.has(transaction);

/** Tells whoever waits for a transaction, once the page is back. Where its connection was closed too, Safari never does. */
export const onCalledOff = (transaction: IDBTransaction, tell: (reason: PageLeft) => void) =>
  listeners.set(transaction, tell);

/** Whoever begins a transaction waits for this first. */
export const waitForReturn = () => returning;

/** Follows the transactions of all databases, since the cloud's SDK has some of its own. */
export function callOffWhenLeft(): void {
  const { transaction: begin } = IDBDatabase.prototype;
  IDBDatabase.prototype.transaction = function (...options) {
    const transaction = begin.apply(this, options);
    running.add(transaction);
    for (const end of ["complete", "abort"]) transaction.addEventListener(end, () => running.delete(transaction));
    return transaction;
  };
  onPageKept(() => {
    returning = new Promise((resolve) => window.addEventListener("pageshow", resolve, { once: true }));
    for (const transaction of running) callOff(transaction);
  });
}

function callOff(transaction: IDBTransaction): void {
  try {
    transaction.abort();
    calledOff.add(transaction);
    void returning?.then(() => listeners.get(transaction)?.(new PageLeft()));
  } catch {
    // It is being finished, for which the browser doesn't need the page.
  }
}

/**
 * Acts when somebody leaves the page and the browser keeps it for their return. A listener that is added only then comes
 * after those that still write something.
 */
export function onPageKept(act: () => void): void {
  const addLast = ({ persisted }: PageTransitionEvent) => {
    if (persisted) window.addEventListener("pagehide", act, { once: true });
  };
  globalThis.window?.addEventListener("pagehide", addLast, { capture: true });
}
