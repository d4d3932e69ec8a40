import { expect, test } from "vitest";
import { Database } from "../database";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { restaurantAggregatorFunctions as functions } from "./restaurantAggregators";

test("the saved mappings are counted against the menu, and no platform is said to be connected", async () => {
  const database = await Database.open();
  const map = (providerProductId: string, productId: string) => ({ providerProductId, productId });
  const mappings = [map("r1", "soup"), map("r1", "beer"), map("r2", "beer"), map("r3", "gone"), map("", "flan")];
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    const aggregators = { providers: [{ id: "rappi", requested: true, mappings }] };
    account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true, aggregators } });
    for (const id of ["soup", "beer", "flan"]) account.set("inventory", id, { storeId: "s1", name: id });
    account.set("inventory", "pantry", { storeId: "s1", name: "Despensa", componentGroup: true });
    account.set("inventory", "old", { storeId: "s1", name: "Viejo", archived: true });
  });
  const caller = { uid: "ana", provider: "google.com" } as const;
  const request = { ownerUid: "ana", storeId: "s1" };
  const answer = await callFrom("", { database, functions, caller }, "restaurantAggregatorReadiness", request);
  const unready = { ready: false, duplicateProviderIds: [], mappingCoveragePercent: 0 };
  expect(answer.readiness).toEqual({
    providers: [
      {
        ...unready,
        id: "rappi",
        connectionStatus: "provider_onboarding_required",
        mappingCoveragePercent: 66,
        duplicateProviderIds: ["r1"],
      },
      { ...unready, id: "generic_bridge", connectionStatus: "not_requested" },
    ],
  });
  await database.close();
});
