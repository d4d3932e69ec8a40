/*
 * Checks in which order the sources of a shared picture are tried, which one wins and how long a
 * failing race lasts. Fake timers drive both the loaders and the race's own limit, so seconds pass
 * at once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fileAddress } from "../../core/settings/backendSettings";
import { raceShareImageCandidates } from "./shareImages";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const WEB = "https://quorvi.test/logo.png";
const FILE = `${fileAddress}/v0/b/quorvi/o/logo.png`;
const STORED = "storeMedia/s1/public/logo/main/a.png";
const INLINE = "data:image/png;base64,AAAA";
/**
 * Eight entries leave six sources: the blank one and the second web address drop out, and the
 * padded path is trimmed. The default limit of five then cuts off "logo", which ranks last.
 */
const given = ["logo", WEB, ` ${STORED} `, "/logo.png", FILE, INLINE, "", WEB];
/** Gives a picture once so many milliseconds have passed. */
const loadIn = (delays: Record<string, number>) => (source: string) =>
  new Promise<{ source: string }>((resolve, reject) => {
    const delay = delays[source];
    if (delay === undefined) reject(new Error("image-load-failed"));
    else setTimeout(() => resolve({ source }), delay);
  });
async function settle<Result>(result: Promise<Result>): Promise<Result> {
  await vi.runAllTimersAsync();
  return result;
}

test.each([
  ["the nearest first", {}, [INLINE, STORED, "/logo.png", FILE, WEB]],
  [
    "public addresses first",
    { preferPublicUrls: true, maxCandidates: 6 },
    [INLINE, FILE, WEB, "/logo.png", STORED, "logo"],
  ],
])("sources are tried %s", async (_, options, tried) => {
  // Finding nothing keeps the race open, so that each source gets its turn and shows up in the
  // calls.
  const load = vi.fn(async () => null);
  expect(await settle(raceShareImageCandidates(given, load, options))).toBeNull();
  expect(load.mock.calls.flat()).toEqual(tried);
});

test("the first picture to arrive wins over better sources", async () => {
  // Sources without a delay reject at once, which must not end the race.
  const load = loadIn({ [STORED]: 400, [WEB]: 100 });
  expect(await settle(raceShareImageCandidates(given, load))).toEqual({ source: WEB });
});

test("nobody waits for a slow source, nor when every source has failed", async () => {
  const measure = async (load: ReturnType<typeof loadIn>) => {
    const start = Date.now();
    expect(await raceShareImageCandidates(given, load)).toBeNull();
    return Date.now() - start;
  };
  expect(await settle(measure(loadIn({})))).toBeLessThan(100);
  // The picture would need 9,000 ms, so the default limit of 5,000 ends the wait.
  expect(await settle(measure(loadIn({ [WEB]: 9_000 })))).toBeLessThan(5_200);
});
