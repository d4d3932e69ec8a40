/*
 * Plays an offline worker in four conditions and checks the status that the request reports for
 * each. The worker is only a postMessage function, which answers over the port it is handed, stays
 * silent or throws.
 */
import { expect, test, vi } from "vitest";
import { requestOfflineOcrCache } from "./offlinePreparation";

type Post = Parameters<typeof requestOfflineOcrCache>[0]["postMessage"];
const answerWith =
  (answer: object): Post =>
  (_, [port]) =>
    (port as MessagePort).postMessage(answer);

test.each<{ worker: string; postMessage: Post; status: object }>([
  {
    worker: "has all files",
    postMessage: answerWith({ ready: true, cachedCount: 5, totalCount: 5 }),
    status: { requested: true, ready: true, cachedCount: 5, reason: "" },
  },
  {
    worker: "could fetch some",
    postMessage: answerWith({ ready: false, cachedCount: 3, totalCount: 5 }),
    status: { requested: true, ready: false, cachedCount: 3, reason: "assets_incomplete" },
  },
  {
    worker: "says nothing",
    // No answer ever comes, so only the time limit can end this request.
    postMessage: () => {},
    status: { requested: true, ready: false, reason: "service_worker_timeout" },
  },
  {
    worker: "is gone",
    postMessage: () => {
      throw new DOMException("The worker is gone.", "InvalidStateError");
    },
    status: { requested: false, ready: false, reason: "service_worker_message_failed" },
  },
])("an offline worker that $worker", async ({ postMessage, status }) => {
  // Only these two are faked, so that the port's messages still arrive by themselves.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const asked = requestOfflineOcrCache({ postMessage });
  // Sixty seconds is the default limit of the request, which this test leaves unchanged.
  if ("reason" in status && status.reason === "service_worker_timeout") await vi.advanceTimersByTimeAsync(60_000);
  expect(await asked).toMatchObject(status);
  vi.useRealTimers();
});
