import { rememberField } from "./rememberField";

/**
 * A code reader that is connected as a keyboard types its code into whatever has the focus, and ends with Enter or Tab.
 * Here it is told from a person, for every form at once:
 *
 *     the first key ──> what the page holds is remembered
 *     Enter or Tab  ──> after a person's keys: does what it always does
 *                   └─> after a reader's keys: nobody hears it, the page gets back what it held, and the code goes to
 *                       whoever was the last to begin taking codes
 */
interface Burst {
  text: string;
  firstAt: number;
  lastAt: number;
  /** A key went down before the last one was up. */
  isRolled: boolean;
  /** Certain before the end: no person types so many keys so fast. */
  isReaders: boolean;
  hasHesitated: boolean;
  fields: Map<Element, () => void>;
  putBacks: (() => void)[];
}

/** Between two keys. */
const LONGEST_PAUSE_MS = 95;
/** Once in a code, where the reader's radio is disturbed. */
const LONGEST_HESITATION_MS = 400;
/** Slow readers need 50 ms for a key, and the quickest people more than this, on average. */
const READER_PACE_MS = 70;
/** A run of keys such as "1234" can be quicker, but fingers roll over it: one is still down when the next comes. */
const ROLLED_PACE_MS = 25;
const CERTAIN_LENGTH = 6;

const SHORTEST_CODE = 4;
const LONGEST_CODE = 48;

/** Around a field that is there for codes: it takes them as they are typed, and Enter sends them. */
const CODE_FIELD = "[data-quorvi-code-field]";

type TakeCode = (code: string) => void;

const takers: TakeCode[] = [];
let takeUnclaimed: TakeCode | undefined;
const witnesses = new Set<() => () => void>();
let burst: Burst | undefined;
let isKeyDown = false;
let isListening = false;

/** Gets every code from now on, until somebody else begins to take them. Gives the function that ends it. */
export function takeScannedCodes(take: TakeCode): () => void {
  listen();
  takers.push(take);
  return () => void takers.splice(takers.indexOf(take), 1);
}

/** Gets the codes that nobody takes. */
export function takeUnclaimedCodes(take: TakeCode): () => void {
  listen();
  takeUnclaimed = take;
  return () => {
    if (takeUnclaimed === take) takeUnclaimed = undefined;
  };
}

/**
 * For what keys change outside of the field that they are typed into. The witness looks before the first key, and gives the
 * function that puts everything back.
 */
export function undoScans(witness: () => () => void): () => void {
  listen();
  witnesses.add(witness);
  return () => void witnesses.delete(witness);
}

/**
 * For a field that sends itself when it is full: at once after a person's keys. A reader would send the beginning of a
 * code, so its keys have to end there.
 */
export function runUnlessScanning(run: () => void): void {
  const typed = burst;
  if (!typed || typed.text.length < SHORTEST_CODE || !isQuick(typed, typed.lastAt, typed.text.length - 1)) {
    run();
    return;
  }
  const { text } = typed;
  setTimeout(() => {
    if (burst === typed && typed.text === text) run();
  }, LONGEST_PAUSE_MS);
}

function listen(): void {
  if (isListening) return;
  isListening = true;
  window.addEventListener("keydown", handleKeyDown, { capture: true });
  window.addEventListener("keyup", handleKeyUp, { capture: true });
}

function handleKeyUp({ key }: KeyboardEvent): void {
  if (key?.length === 1) isKeyDown = false;
}

function handleKeyDown(event: KeyboardEvent): void {
  const { key, repeat, isComposing, ctrlKey, altKey, metaKey } = event;
  if (ctrlKey || altKey || metaKey || isComposing) return;
  if (key === "Enter" || key === "Tab") {
    finish(event);
    return;
  }
  // On-screen keyboards name no key, and a form that fills itself in raises events without one.
  if (key?.length !== 1) return;
  // A person holds the key, for the zeros of an amount. Readers press each anew.
  if (repeat) burst = undefined;
  else addKey(key, event.timeStamp);
}

/** `now` is when it was pressed: a page that is busy with the last sale gets the keys later. */
function addKey(key: string, now: number): void {
  if (!burst || !followsOn(burst, now)) burst = beginBurst(now);
  else {
    burst.isRolled ||= isKeyDown;
    burst.hasHesitated ||= now - burst.lastAt > LONGEST_PAUSE_MS;
    burst.isReaders ||= burst.text.length >= CERTAIN_LENGTH && isQuick(burst, now, burst.text.length);
  }
  isKeyDown = true;
  burst.text += key;
  burst.lastAt = now;
  // Typing can lead on to another field, and each gets back its own.
  const field = document.activeElement;
  if (field && !burst.fields.has(field)) burst.fields.set(field, rememberField(field));
}

function beginBurst(now: number): Burst {
  const putBacks = [...witnesses].map((witness) => witness());
  const start = { text: "", firstAt: now, lastAt: now, fields: new Map(), putBacks };
  return { ...start, isRolled: false, isReaders: false, hasHesitated: false };
}

function finish(event: KeyboardEvent): void {
  const typed = burst;
  burst = undefined;
  if (!typed || !isScan(typed, event.timeStamp) || document.activeElement?.closest(CODE_FIELD)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  for (const putBack of [...typed.fields.values(), ...typed.putBacks]) putBack();
  const code = typed.text.trim();
  const take = code.length <= LONGEST_CODE ? takers.at(-1) : undefined;
  (take ?? takeUnclaimed)?.(code);
}

function isScan(typed: Burst, endAt: number): boolean {
  const { text, isReaders } = typed;
  const isLongEnough = text.trim().length >= SHORTEST_CODE;
  return isLongEnough && followsOn(typed, endAt) && (isReaders || isQuick(typed, endAt, text.length));
}

function followsOn({ lastAt, isReaders, hasHesitated }: Burst, now: number): boolean {
  return now - lastAt <= (isReaders && !hasHesitated ? LONGEST_HESITATION_MS : LONGEST_PAUSE_MS);
}

function isQuick({ firstAt, isRolled }: Burst, endAt: number, pauseCount: number): boolean {
  return endAt - firstAt <= pauseCount * (isRolled ? ROLLED_PACE_MS : READER_PACE_MS);
}
