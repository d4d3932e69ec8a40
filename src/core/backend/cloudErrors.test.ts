import { expect, test } from "vitest";
import { getBackendErrorReason, isPermissionDeniedError, runDeletionStep } from "./cloudErrors";

test.each([
  [{ code: "permission-denied" }, "refused"],
  [new Error("Missing or insufficient permissions."), "refused"],
  [new Error("No tienes PERMISO para esto"), "refused"],
  [{ code: "not-found", message: "Algo" }, "something else"],
  [new Error("No document to update: stores/s1"), "something else"],
  [new Error("Document stores/s1 does not exist"), "something else"],
  [new Error("unavailable"), "something else"],
  [undefined, "something else"],
])("%j means: %s", (error, meaning) => {
  expect(isPermissionDeniedError(error)).toBe(meaning === "refused");
});

test("a deletion that stops says where, and the cloud's reason stays readable", async () => {
  const refusal = {
    code: "permission-denied",
    message: "Sin permiso",
    details: { reason: "store_deletion_in_progress" },
  };
  const step = runDeletionStep("account-verification", "sales", () => Promise.reject(refusal));
  const error = await step.catch((failure: unknown) => failure);
  expect(error).toMatchObject({
    message: "No se pudo completar el borrado en account-verification / sales. Sin permiso",
    code: "permission-denied",
    scope: "account-verification",
    collectionName: "sales",
  });
  expect(getBackendErrorReason(error)).toBe("store_deletion_in_progress");
});
