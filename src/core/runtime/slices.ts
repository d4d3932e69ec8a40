/** Long work that can be left for a moment wherever it yields. */
export type SlicedWork<Result> = Generator<undefined, Result>;

/** Half a frame: what a person does meanwhile is answered in the next one. */
const SLICE_MS = 8;
/** A page that is never idle lets it go on all the same, once in a frame. */
const MAX_WAIT_MS = 16;

/** Works while the page has nothing else to do, and gives what stops it. */
export function workInSlices<Result>(work: SlicedWork<Result>, onDone?: (result: Result) => void): () => void {
  let cancel = waitForIdle(workOn);
  function workOn(): void {
    const step = workForSlice(work);
    if (step.done) onDone?.(step.value);
    else cancel = waitForIdle(workOn);
  }
  return () => cancel();
}

/** A page that nobody sees has nobody to answer, and is let on only once in a second. */
const isPageHidden = () => typeof document !== "undefined" && document.visibilityState === "hidden";

function workForSlice<Result>(work: SlicedWork<Result>): IteratorResult<undefined, Result> {
  const end = isPageHidden() ? Number.POSITIVE_INFINITY : performance.now() + SLICE_MS;
  let step = work.next();
  while (!step.done && performance.now() < end) step = work.next();
  return step;
}

/**
 * Does work that can wait for the right moment. `rest` resolves before each slice when that has come, and ends the work
 * by failing.
 */
export async function workBetweenRests<Result>(work: SlicedWork<Result>, rest: () => Promise<void>): Promise<Result> {
  for (;;) {
    await rest();
    const step = workForSlice(work);
    if (step.done) return step.value;
  }
}

/** Finishes the work for somebody who waits for its result, while the page goes on answering. */
export function finishInSlices<Result>(work: SlicedWork<Result>): Promise<Result> {
  return workBetweenRests(work, () => new Promise((resolve) => void waitForIdle(resolve)));
}

/** Some browsers don't tell when they are idle. */
function waitForIdle(run: () => void): () => void {
  if (typeof requestIdleCallback !== "function") {
    const timer = setTimeout(run);
    return () => clearTimeout(timer);
  }
  const handle = requestIdleCallback(run, { timeout: MAX_WAIT_MS });
  return () => cancelIdleCallback(handle);
}

/** Finishes the work without a pause, for callers that can't go on without its result. */
export function workAtOnce<Result>(work: SlicedWork<Result>): Result {
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

/** On a cheap phone this many items take a few milliseconds. */
const STEP = 50;

/** Pauses more often for items that take long to read. */
export function* mapInSlices<Item, Result>(
  items: readonly Item[],
  read: (item: Item) => Result,
  step = STEP,
): SlicedWork<Result[]> {
  const results: Result[] = [];
  for (const item of items) {
    results.push(read(item));
    if (results.length % step === 0) yield;
  }
  return results;
}

export function* filterInSlices<Item>(items: readonly Item[], isWanted: (item: Item) => boolean): SlicedWork<Item[]> {
  const answers = yield* mapInSlices(items, isWanted);
  return items.filter((_, place) => answers[place]);
}

/** Few enough that a phone sorts them at once, also by names. */
const SORTED_AT_ONCE = 200;

/** Equal items keep their order. */
export function* sortInSlices<Item>(
  items: readonly Item[],
  compare: (one: Item, other: Item) => number,
): SlicedWork<Item[]> {
  let parts: Item[][] = [];
  for (let start = 0; start < items.length; start += SORTED_AT_ONCE) {
    parts.push(items.slice(start, start + SORTED_AT_ONCE).sort(compare));
    yield;
  }
  while (parts.length > 1) {
    const longer: Item[][] = [];
    for (let place = 0; place < parts.length; place += 2) {
      longer.push(yield* mergeSorted(parts[place] ?? [], parts[place + 1] ?? [], compare));
    }
    parts = longer;
  }
  return parts[0] ?? [];
}

function* mergeSorted<Item>(
  first: readonly Item[],
  second: readonly Item[],
  compare: (one: Item, other: Item) => number,
): SlicedWork<Item[]> {
  const merged: Item[] = [];
  let [place, otherPlace] = [0, 0];
  while (place < first.length && otherPlace < second.length) {
    const [one, other] = [first[place] as Item, second[otherPlace] as Item];
    const isFirst = compare(one, other) <= 0;
    merged.push(isFirst ? one : other);
    if (isFirst) place++;
    else otherPlace++;
    if (merged.length % SORTED_AT_ONCE === 0) yield;
  }
  return merged.concat(first.slice(place), second.slice(otherPlace));
}
