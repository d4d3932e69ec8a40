/*
 * Covers how calls to the cloud renew a refused session and word their failures, and how the wait
 * for an import job ends. `connect` builds a client over a fake callable and counts the calls that
 * reach it. `follow` starts a wait and returns the functions through which a test plays the cloud,
 * along with what the wait has done so far. The clock is fake, so a silence lasts as long as a
 * test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CallableClientSettings } from "../../core/backend/callableClient";
import { type FollowedImportJob, keepUnfinishedJob, waitForCatalogImportJob } from "./followImportJob";
import { type CatalogImportJob, createCatalogImportClient, toCatalogImportError } from "./importClient";
import type { CatalogImportResult } from "./importResult";
import { createCatalogImportSession } from "./importSession";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const GENERIC = "No fue posible analizar este catalogo. Intenta nuevamente.";
const fail = (message: string, code?: string) => Object.assign(new Error(message), { code });
const caught = (promise: Promise<unknown>) => promise.catch((error: unknown) => error);

// The second row is nameless by its code and the third by its message, while the fourth is empty
// once its prefix is cut, so all three read the general text.
test.each([
  { failure: fail("x", "functions/unauthenticated"), message: /No se pudo validar la sesión/ },
  { failure: fail("x", "functions/internal"), message: GENERIC },
  { failure: fail("UNKNOWN"), message: GENERIC },
  { failure: fail("FirebaseError: "), message: GENERIC },
  { failure: fail("FirebaseError: No abre", "functions/not-found"), message: "No abre" },
  { failure: undefined, message: GENERIC },
])("of $failure a person reads $message", ({ failure, message }) => {
  const code = failure?.code ?? "catalog-import/error";
  expect(toCatalogImportError(failure)).toMatchObject({ code, message: expect.stringMatching(message) });
});

/** Simulates a cloud that refuses the first calls. */
function connect(refusals: number, prepareAuthenticatedSession?: (options: { force: boolean }) => Promise<unknown>) {
  let calls = 0;
  const settings = {
    functionsInstance: {},
    callableFactory: () => async () => {
      // The count includes refused calls. With one refusal, call 1 throws and call 2 answers; with
      // nine, the repeated call is refused too.
      if (++calls <= refusals) throw fail("x", "functions/unauthenticated");
      return { data: { jobId: "j1" } };
    },
  } as unknown as CallableClientSettings;
  const client = createCatalogImportClient({ ...settings, prepareAuthenticatedSession });
  const start = () =>
    caught(client.startWeb({ storeId: "s1", ownerUid: "ana", url: "", batchSize: 100, cursorOffset: 0 }));
  return { client, start, countCalls: () => calls };
}

test("a session that the cloud refuses is renewed once, where it can be", async () => {
  const prepare = vi.fn(async () => {});
  const renewed = connect(1, prepare);
  expect(await renewed.start()).toEqual({ jobId: "j1" });
  expect(prepare.mock.calls).toEqual([[{ force: false }], [{ force: true }]]);
  const refused = connect(9, prepare);
  expect(await refused.start()).toMatchObject({ code: "functions/unauthenticated" });
  // The second attempt runs inside the `catch` block, so its refusal goes to the caller and starts
  // no third.
  expect(refused.countCalls()).toBe(2);
  const without = connect(9);
  expect(await without.start()).toMatchObject({ code: "functions/unauthenticated" });
  expect(without.countCalls()).toBe(1);
});

test("callers share one preparation of the session, and a failed one is made again", async () => {
  const prepare = vi.fn(async () => {}).mockRejectedValueOnce(fail("Sin red"));
  const { client } = connect(0, prepare);
  // Both calls start before the rejection arrives and so wait for the same promise; each caller
  // hears the error.
  expect(await Promise.all([client.prepareSession(), client.prepareSession()].map(caught))).toEqual([
    fail("Sin red"),
    fail("Sin red"),
  ]);
  await client.prepareSession();
  await client.prepareSession();
  // The failure emptied the stored promise, so the third call prepared anew, and the fourth reused
  // that.
  expect(prepare).toHaveBeenCalledTimes(2);
});

/** Follows a job whose progress the test reports. */
function follow(changes: Partial<FollowedImportJob> = {}) {
  const result = { products: [] } as unknown as CatalogImportResult;
  const unsubscribe = vi.fn();
  const labels: string[] = [];
  let tell: (job: CatalogImportJob | null) => void = () => {};
  let fail: (error: Error) => void = () => {};
  const client: FollowedImportJob["client"] = {
    getJobResult: async () => result,
    subscribeJob(_, onJob, onError) {
      tell = onJob;
      fail = onError ?? fail;
      return unsubscribe;
    },
  };
  // Receives the result or the error alike, so no rejection is left unhandled and a test finds
  // either as the first argument.
  const outcome = vi.fn();
  waitForCatalogImportJob({
    client,
    storeId: "s1",
    ownerUid: "ana",
    jobId: "j1",
    fallbackLabel: "…",
    stageLabels: { discovering: "Descubriendo", processing: "Trabajando" },
    onProgress: ({ current, total, label }) => labels.push(`${label} ${current}/${total}`),
    ...changes,
  }).then(outcome, outcome);
  const note = (job: Partial<CatalogImportJob> | null) => tell(job && { id: "j1", status: "processing", ...job });
  // `fail` is wrapped because `subscribeJob` replaces the variable; returning it directly could
  // hand out the empty function.
  return { note, fail: (error: Error) => fail(error), outcome, unsubscribe, labels, result };
}

const settle = () => vi.advanceTimersByTimeAsync(0);
const MINUTE_MS = 60_000;

test("a job is followed to its result, step by step", async () => {
  const { note, outcome, unsubscribe, labels, result } = follow();
  note({ stage: "discovering", current: 3, total: 9 });
  note({ stage: "unheard-of" });
  note({ status: "strange" });
  note({ status: "completed" });
  await settle();
  // An unknown stage falls back to the label of the status, and a status without a label to
  // `fallbackLabel`. Missing counts read as 0.
  expect(labels).toEqual(["Descubriendo 3/9", "Trabajando 0/0", "… 0/0", "… 0/0"]);
  expect(outcome).toHaveBeenCalledWith(result);
  expect(unsubscribe).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

// The first three endings are final, so the session lets go of the job. A broken subscription says
// nothing about the job itself, which may still run, so its id is kept.
test.each([
  { news: null, message: /ya no esta disponible/, keepsJob: false },
  { news: { status: "failed", message: "La pagina no abre" }, message: /La pagina no abre/, keepsJob: false },
  { news: { status: "failed" }, message: /No fue posible completar/, keepsJob: false },
  { news: fail("Sin red", "unavailable"), message: /Sin red/, keepsJob: true },
])("the wait ends with $message, and the job is kept: $keepsJob", async ({ news, message, keepsJob }) => {
  const followed = follow();
  if (news instanceof Error) followed.fail(news);
  else followed.note(news);
  await settle();
  const [error] = followed.outcome.mock.calls[0] ?? [];
  expect(error.message).toMatch(message);
  const session = { ...createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url: "" }), activeJobId: "j1" };
  expect(keepUnfinishedJob({ ...session, status: "processing" }, error)).toMatchObject(
    keepsJob ? { activeJobId: "j1", status: "processing" } : { activeJobId: "", status: "ready" },
  );
});

test("a job that says nothing new for five minutes is waited for no longer", async () => {
  const { note, outcome, unsubscribe } = follow();
  await vi.advanceTimersByTimeAsync(4 * MINUTE_MS);
  note({ current: 1 });
  await vi.advanceTimersByTimeAsync(4 * MINUTE_MS);
  note({ current: 1 });
  expect(outcome).not.toHaveBeenCalled();
  // Minute nine is five minutes after the news of minute four. Had the repeated report at minute
  // eight counted as news, the wait would last until minute thirteen.
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(outcome.mock.calls[0]?.[0]).toMatchObject({ code: "catalog-import/job-silent" });
  expect(unsubscribe).toHaveBeenCalledOnce();
});

// Both rows describe six minutes of silence. An hour's lag turns them into 6 - 60 = -54, a stamp
// in the future, so the device has to count five minutes of its own.
test.each([
  { clock: "right", silentMs: 6 * MINUTE_MS, waitMs: 0 },
  { clock: "an hour slow", silentMs: -54 * MINUTE_MS, waitMs: 5 * MINUTE_MS },
])("a device whose clock is $clock hears that the cloud has left a job", async ({ silentMs, waitMs }) => {
  const end = fail("El analisis se interrumpio.", "functions/not-found");
  const updatedAt = new Date(Date.now() - silentMs).toISOString();
  const client: FollowedImportJob["client"] = {
    getJobResult: () => Promise.reject(end),
    subscribeJob(_, onJob) {
      onJob({ id: "j1", status: "processing", updatedAt });
      return () => {};
    },
  };
  const { outcome } = follow({ client });
  await vi.advanceTimersByTimeAsync(waitMs);
  expect(outcome).toHaveBeenCalledWith(end);
});

test("without an owner nobody waits at all", async () => {
  // The real client subscribes to nothing without an owner, so a wait would hear no news.
  const { outcome } = follow({ ownerUid: "" });
  await settle();
  expect(outcome.mock.calls[0]?.[0]).toMatchObject({ message: GENERIC });
});

test("whoever stops waiting hears no more of the job", async () => {
  const end = new AbortController();
  const { note, outcome, unsubscribe, labels } = follow({ signal: end.signal });
  end.abort();
  note({ status: "completed" });
  // Six minutes exceed the limit for silence, so this shows that the timer is gone as well as the
  // subscription.
  await vi.advanceTimersByTimeAsync(6 * MINUTE_MS);
  expect([outcome.mock.calls, labels]).toEqual([[], []]);
  expect(unsubscribe).toHaveBeenCalledOnce();
});
