/*
 * Checks how pictures are loaded for an import: directly from the page host, or through a
 * simulated cloud that is asked in batches or one by one. The simulated cloud notes each request
 * when it starts, so the tests can compare both the pictures and the order of requests. Time is
 * faked, so gathering, requests and pauses between attempts pass only when a test advances the
 * clock, and the expected times are exact to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fetchHostedSiteImage } from "./hostedSiteImage";
import { createCatalogImportImageResolver, isBatchUnsupportedError, isRetryableImageError } from "./imageResolver";
import type { FetchedImportImage, ImportImageAddress } from "./importClient";

/** The browser's reader of files would take real time. */
vi.mock("../../core/native/fileContents", async (load) => ({
  ...(await load<object>()),
  // Only this reader is replaced. The resolver still uses the real module to turn a data URL into
  // a file, so each picture makes the whole round trip.
  readBlobAsBase64: async (blob: Blob) => btoa(await blob.text()),
}));

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  // Puts back the global fetch that the last test replaces.
  vi.unstubAllGlobals();
});

/**
 * The content is the encoded name itself, so a result shows which address it was loaded for.
 */
const picture = (name: string) => ({ dataUrl: `data:image/png;base64,${btoa(name)}` });
const fail = (code: string, message = code) => Object.assign(new Error(message), { code });
/**
 * Turns a rejection into its message. Outcomes can then be compared as plain texts, and a failure
 * while the clock advances isn't reported as unhandled.
 */
const caught = (promise: Promise<unknown>) => promise.catch(({ message }: Error) => message);

type Answer = FetchedImportImage | Error;
interface Cloud {
  /** The answers for each address, one for each attempt. An address without any gets its picture. */
  answers?: Record<string, Answer[]>;
  takesBatches?: boolean;
  answerBatch?(images: ImportImageAddress[]): unknown;
}

/** Simulates a cloud that takes 100 ms for each request, and notes the requests. */
function connect({ answers = {}, takesBatches = true, answerBatch }: Cloud = {}) {
  const requests: string[] = [];
  // Each attempt uses up one answer. Once the list is empty, the picture comes, so two errors mean
  // success at the third attempt.
  const answer = (url: string): Answer => answers[url]?.shift() ?? picture(url);
  const wait = (names: string) => {
    requests.push(names);
    return new Promise((resolve) => setTimeout(resolve, 100));
  };
  const fetchImage = async ({ url }: ImportImageAddress) => {
    await wait(url);
    const given = answer(url);
    if (given instanceof Error) throw given;
    return given;
  };
  const fetchImages = async ({ images }: { images: ImportImageAddress[] }) => {
    // A batch is noted in brackets, as in "[a b]", which tells it apart from single requests.
    await wait(`[${images.map(({ url }) => url).join(" ")}]`);
    if (answerBatch) return answerBatch(images) as { results: FetchedImportImage[] };
    const results = images.map(({ url }) => answer(url));
    // One error makes the whole batch fail, while an answer with an errorCode or without a picture
    // affects only its own image.
    const failure = results.find((result) => result instanceof Error);
    if (failure) throw failure;
    return { results: results as FetchedImportImage[] };
  };
  // The resolver looks at whether fetchImages exists, so the method has to be left out entirely.
  const client = takesBatches ? { fetchImage, fetchImages } : { fetchImage };
  const resolver = createCatalogImportImageResolver(client, "s1", "ana");
  // Short names such as "a" aren't valid URLs, so the direct download fails at once and the cloud
  // is asked.
  const resolve = (image: string, retriedImageSources?: Set<string>) =>
    caught(resolver.resolve({ image, sourcePageUrl: "https://a.co", retriedImageSources }));
  return { requests, resolver, resolve };
}

// The spelling in capitals checks that the prefix is recognized in any case. No clock is advanced,
// because nothing may wait.
test.each(["", "data:image/png;base64,QQ==", "DATA:IMAGE/WEBP;base64,QQ=="])("'%s' needs no request", async (image) => {
  const { requests, resolve } = connect();
  expect(await resolve(image)).toBe(image);
  expect(requests).toEqual([]);
});

test("pictures that are asked for together come four at a time, in two requests at once", async () => {
  const { requests, resolve } = connect();
  // The second "a" shares the request of the first, so six questions need only five pictures.
  const first = ["a", "b", "c", "d", "e", "a"].map((name) => resolve(name));
  await vi.advanceTimersByTimeAsync(17);
  expect(requests).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(requests).toEqual(["[a b c d]", "[e]"]);
  // Both places are taken until 118 ms, so "f" has to wait. It is requested as soon as a batch
  // ends, without another 18 ms of gathering.
  const late = resolve("f");
  await vi.advanceTimersByTimeAsync(99);
  expect(requests).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(200);
  expect(requests).toEqual(["[a b c d]", "[e]", "[f]"]);
  expect(await Promise.all([...first, late])).toEqual([..."abcdeaf"].map((name) => picture(name).dataUrl));
});

// A batch with too few pictures counts as a refusal too, since the results couldn't be matched to
// their images. In both refusals, "a" and "b" are requested again singly, without failing for the
// caller.
test.each<{ title: string; cloud: Cloud; requests: string[] }>([
  { title: "offers no batches", cloud: { takesBatches: false }, requests: ["a", "b", "c"] },
  {
    title: "gives a batch too few pictures",
    cloud: { answerBatch: () => ({ results: [picture("a")] }) },
    requests: ["[a b]", "a", "b", "c"],
  },
  {
    title: "refuses a batch",
    cloud: {
      answerBatch() {
        // The code alone isn't enough to end the batches. The message has to match as well.
        throw fail("functions/invalid-argument", "No fue posible importar esta imagen.");
      },
    },
    requests: ["[a b]", "a", "b", "c"],
  },
])("a cloud that $title is asked for one at a time, for good", async ({ cloud, requests }) => {
  const { requests: made, resolve } = connect(cloud);
  const together = Promise.all([resolve("a"), resolve("b")]);
  await vi.advanceTimersByTimeAsync(300);
  // Asked only after the fallback, "c" shows that no further batch is tried.
  const later = resolve("c");
  await vi.advanceTimersByTimeAsync(300);
  expect([...(await together), await later]).toEqual([..."abc"].map((name) => picture(name).dataUrl));
  expect(made).toEqual(requests);
});

const busy = () => fail("functions/unavailable");

// An attempt takes 118 ms: 18 of gathering and 100 for the request. Three attempts with pauses of
// 350 and 900 ms make 1,604 ms, and two attempts make 586. The 503 is retried because of its
// message, while the 404 and the empty answer are final.
test.each<{ answers: Answer[]; outcome: string; attempts: number; time: number }>([
  { answers: [busy(), busy()], outcome: picture("a").dataUrl, attempts: 3, time: 3 * 118 + 350 + 900 },
  { answers: [busy(), busy(), busy()], outcome: "functions/unavailable", attempts: 3, time: 3 * 118 + 350 + 900 },
  { answers: [{ errorCode: "image-http-503" }], outcome: picture("a").dataUrl, attempts: 2, time: 2 * 118 + 350 },
  { answers: [{ errorCode: "image-http-404" }], outcome: "image-http-404", attempts: 1, time: 118 },
  { answers: [{}], outcome: "catalog-import-image-empty", attempts: 1, time: 118 },
])("after $answers comes $outcome", async ({ answers, outcome, attempts, time }) => {
  const { requests, resolve } = connect({ answers: { a: answers } });
  const retried = new Set<string>();
  const settled = vi.fn();
  const image = resolve("a", retried).then((result) => {
    settled();
    return result;
  });
  // Stopping one millisecond early proves that no pause is shorter than expected.
  await vi.advanceTimersByTimeAsync(time - 1);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(await image).toBe(outcome);
  expect(requests).toHaveLength(attempts);
  // The address is noted only when another attempt follows, and just once even after two failures.
  expect([...retried]).toEqual(attempts > 1 ? ["a"] : []);
});

test("a picture that failed is asked for again, and one that came only after all are forgotten", async () => {
  const { requests, resolver, resolve } = connect({ answers: { a: [{}] } });
  const ask = async () => {
    const image = resolve("a");
    // 200 ms cover the 118 of one attempt.
    await vi.advanceTimersByTimeAsync(200);
    return image;
  };
  expect(await ask()).toBe("catalog-import-image-empty");
  expect([await ask(), await ask()]).toEqual([picture("a").dataUrl, picture("a").dataUrl]);
  // The failed file was dropped, which allowed the second request. The third question was answered
  // from the stored file.
  expect(requests).toHaveLength(2);
  resolver.clear();
  await ask();
  expect(requests).toHaveLength(3);
});

// An error without a code is always retried. Otherwise the code or the message has to hint at a
// passing problem, and capitals don't matter.
test.each([
  { error: new Error("x"), isRetryable: true },
  { error: fail("functions/DEADLINE-EXCEEDED"), isRetryable: true },
  { error: fail("x", "Fetch failed"), isRetryable: true },
  { error: fail("x", "http-429"), isRetryable: true },
  { error: fail("x", "http-403"), isRetryable: false },
])("$error is worth another attempt: $isRetryable", ({ error, isRetryable }) => {
  expect(isRetryableImageError(error)).toBe(isRetryable);
});

// Code and message must both fit: the second case lacks the word for a batch, and the third has
// the wrong code.
test("only a refusal that speaks of the batch ends the batches", () => {
  expect(isBatchUnsupportedError(fail("functions/failed-precondition", "El Lote no vale"))).toBe(true);
  expect(isBatchUnsupportedError(fail("functions/failed-precondition", "Sin permiso"))).toBe(false);
  expect(isBatchUnsupportedError(fail("functions/internal", "batch"))).toBe(false);
});

const HOSTED = "https://lh3.googleusercontent.com/sitesv/abc=w200";

// The first two addresses miss the host or the path, so they have no response and must not be
// fetched. The large file is one byte over the limit. The last picture is expected back unchanged,
// as on a platform without createImageBitmap.
test.each<{ address: string; response?: Response; outcome: string }>([
  { address: "https://a.co/sitesv/abc", outcome: "" },
  { address: "https://lh3.googleusercontent.com/other/abc", outcome: "" },
  { address: HOSTED, response: new Response("", { status: 403 }), outcome: "catalog-import-image-http-403" },
  {
    address: HOSTED,
    response: new Response("<p>", { headers: { "Content-Type": "text/html" } }),
    outcome: "catalog-import-image-invalid",
  },
  {
    address: HOSTED,
    response: new Response(new Uint8Array(5_242_881), { headers: { "Content-Type": "image/png" } }),
    outcome: "catalog-import-image-invalid",
  },
  {
    address: HOSTED,
    response: new Response("a", { headers: { "Content-Type": "image/png" } }),
    outcome: picture("a").dataUrl,
  },
])("from $address comes '$outcome'", async ({ address, response, outcome }) => {
  const fetch = vi.fn(async () => response);
  vi.stubGlobal("fetch", fetch);
  expect(await caught(fetchHostedSiteImage(address))).toBe(outcome);
  expect(fetch).toHaveBeenCalledTimes(response ? 1 : 0);
});
