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
  lastAt: number;
  /** The number of pauses between its keys, without those in which a wireless reader hesitated. */
  pauseCount: number;
  pausesMs: number;
  hesitations: number;
  /** A key went down before the last one was up. */
  isRolled: boolean;
  fields: Map<Element, () => void>;
  putBacks: (() => void)[];
}

/** The longest pause between two keys of a reader. */
const LONGEST_PAUSE_MS = 95;
/** Slow readers need 50 ms for a key, and the quickest people more than this, on average. */
const READER_PACE_MS = 70;
/** A run of keys such as "1234" can be quicker, but fingers roll over it: one is still down when the next comes. */
const ROLLED_PACE_MS = 25;

/** A reader's radio can be disturbed in the middle of a code. What follows would pass for another code. */
const LONGEST_HESITATION_MS = 400;
const MOST_HESITATIONS = 2;
/** This many quick keys are the beginning of a code. */
const BEGINNING_LENGTH = 3;
/** This many are a code, even if its end comes late. */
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
 * Undoes what the keys of a code change outside the field that they are typed into. The witness runs before the first
 * key, and returns the function that restores everything.
 */
export function undoScans(witness: () => () => void): () => void {
  listen();
  witnesses.add(witness);
  return () => void witnesses.delete(witness);
}

/**
 * Runs something that a full field does by itself, such as sending it. After a person's keys it runs at once. While a
 * reader types it waits, since the field would send only the beginning of a code.
 */
export function runUnlessScanning(run: () => void): void {
  const typed = burst;
  if (!typed || typed.text.length < SHORTEST_CODE || !isQuick(typed)) {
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
  // On-screen keyboards name no key, and a form that is filled in automatically raises events without one.
  if (key?.length !== 1) return;
  // A person holds the key, for the zeros of an amount. Readers press each anew.
  if (repeat) burst = undefined;
  else addKey(key, event.timeStamp);
}

/** `now` is when it was pressed: a page that is busy with the last sale gets the keys later. */
function addKey(key: string, now: number): void {
  if (!burst || !followsOn(burst, now, BEGINNING_LENGTH)) burst = beginBurst(now);
  else {
    burst.isRolled ||= isKeyDown;
    addPause(burst, now);
  }
  isKeyDown = true;
  burst.text += key;
  // Typing can lead on to another field, and each gets back its own.
  const field = document.activeElement;
  if (field && !burst.fields.has(field)) burst.fields.set(field, rememberField(field));
}

function beginBurst(now: number): Burst {
  const putBacks = [...witnesses].map((witness) => witness());
  const pace = { lastAt: now, pauseCount: 0, pausesMs: 0, hesitations: 0, isRolled: false };
  return { ...pace, text: "", fields: new Map(), putBacks };
}

function addPause(typed: Burst, now: number): void {
  const pauseMs = now - typed.lastAt;
  typed.lastAt = now;
  if (pauseMs > LONGEST_PAUSE_MS) typed.hesitations++;
  else {
    typed.pauseCount++;
    typed.pausesMs += pauseMs;
  }
}

function finish(event: KeyboardEvent): void {
  const typed = burst;
  burst = undefined;
  if (!typed || !followsOn(typed, event.timeStamp, CERTAIN_LENGTH)) return;
  addPause(typed, event.timeStamp);
  if (!isCode(typed.text) || !isQuick(typed) || document.activeElement?.closest(CODE_FIELD)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  for (const putBack of [...typed.fields.values(), ...typed.putBacks]) putBack();
  const code = typed.text.trim();
  const take = code.length <= LONGEST_CODE ? takers.at(-1) : undefined;
  (take ?? takeUnclaimed)?.(code);
}

/** Zeros alone are an amount: some keyboards have a key that types three of them. */
function isCode(text: string): boolean {
  const code = text.trim();
  return code.length >= SHORTEST_CODE && !/^0+$/.test(code);
}

function followsOn(typed: Burst, now: number, lengthBeforeHesitation: number): boolean {
  const { text, lastAt, hesitations } = typed;
  const mayHesitate = text.length >= lengthBeforeHesitation && hesitations < MOST_HESITATIONS && isQuick(typed);
  return now - lastAt <= (mayHesitate ? LONGEST_HESITATION_MS : LONGEST_PAUSE_MS);
}

function isQuick({ pauseCount, pausesMs, isRolled }: Burst): boolean {
  return pausesMs <= pauseCount * (isRolled ? ROLLED_PACE_MS : READER_PACE_MS);
}
