/*
 * Asks for the same authorization twice, with an administrator's decision in between, to show that
 * the second call reads the stored request instead of writing over it.
 */
import { expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * A static import would be evaluated before openTestShop has run.
 */
const { requestAuthorization } = await import("./authorizationLog");
setAccountDataOwner(session.ownerUid);

test("a request whose answer got lost is sent again, and keeps what was decided meanwhile", async () => {
  const services = { onCloudRecordsWritten: vi.fn(), onAuthorizationRequested: vi.fn() };
  // The drawer holds 100,000 where 120,000 was expected: the difference is -20,000, and the
  // missing 20,000 is the deduction.
  const fields = { expectedBase: 120_000, requestedBase: 100_000, difference: -20_000, deductionAmount: 20_000 };
  const request = { id: "r1", storeId: "s1", type: "cash_base_difference", description: "Base", fields } as const;
  const ask = () => requestAuthorization({ ...request, profile: { id: "luis", name: "Luis" } }, services);
  expect(await ask()).toMatchObject({ status: "pending", profileId: "luis" });
  await cloud((documents) => documents.update("authorization_logs", "r1", { status: "approved" }));
  expect(await ask()).toMatchObject({ status: "approved" });
  expect(await cloud((documents) => documents.get("authorization_logs", "r1"))).toMatchObject({ status: "approved" });
  // The repeated call announces the stored record, so the device doesn't fall back to "pending".
  expect(services.onCloudRecordsWritten.mock.lastCall).toMatchObject(["authorization_logs", [{ status: "approved" }]]);
});
