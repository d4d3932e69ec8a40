import { afterEach, expect, test, vi } from "vitest";
import { runPosFollowUpSteps } from "./postSaleSteps";

afterEach(() => void vi.restoreAllMocks());

test.each([false, true])("a step that fails stops no other (at the same time: %s)", async (parallel) => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const done: string[] = [];
  await runPosFollowUpSteps(
    [
      { label: "order-notification", task: () => Promise.reject(Object.assign(new Error(), { code: "unavailable" })) },
      { label: "custom-order-notification", task: null },
      {
        label: "local-sale-created",
        task: () => {
          throw new Error("no such list");
        },
      },
      { label: "cleanup-loaded-sale-sources", task: async () => void done.push("cleanup") },
    ],
    { parallel },
  );
  expect(done).toEqual(["cleanup"]);
  expect(warn.mock.calls.toSorted()).toEqual([
    ["Post-proceso POS fallido (local-sale-created):", "failed"],
    ["Post-proceso POS fallido (order-notification):", "unavailable"],
  ]);
});
