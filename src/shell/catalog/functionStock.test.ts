/*
 * Checks how a device remembers stock moved by functions, both in memory and in device storage,
 * and how it draws its turn to publish. Forgetting the store memories stands for a restart: what
 * was written to storage remains.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import {
  buildLocalSyncMarkers,
  nameFunctionChange,
  saveLocalSyncModuleMarkers,
} from "../../local-first/sync/moduleMarkers";
import { forgetStoreMemories } from "../state/storeMemory";
import { countTimeToTurn, findFunctionStock, settleFunctionStock } from "./functionStock";

const store = { id: "s1", name: "La Esquina", catalogEnabled: true, updatedAt: "2026-03-05" };
const hearOfChange = (reason: string) =>
  saveLocalSyncModuleMarkers(store.id, buildLocalSyncMarkers(["inventory"], { reason }));

test("stock that functions moved is found until buyers see it, and not while a changed setting would go out with it", async () => {
  await hearOfChange("outbox-pos");
  // Settling saves the mark that the last search has read, so a search has to come first.
  await findFunctionStock(store);
  settleFunctionStock(store);
  expect(await findFunctionStock(store)).toBe(false);

  await hearOfChange(nameFunctionChange("catalog-order"));
  // These dates change with a publication, and are left out when the settings are signed.
  const published = { ...store, updatedAt: "2026-03-06", catalogPublishedAt: "2026-03-06" };
  expect(await findFunctionStock(published)).toBe(true);
  // The move is still remembered, but the campaign changes the signature of the settings.
  expect(await findFunctionStock({ ...store, promotionCampaigns: [{ id: "tomorrow" }] })).toBe(false);
  // A till has sold since, and told of that.
  await hearOfChange("outbox-pos");
  expect(await findFunctionStock(store)).toBe(true);

  await hearOfChange(nameFunctionChange("marketplace-order"));
  forgetStoreMemories();
  expect(await findFunctionStock(store)).toBe(true);
  settleFunctionStock(store);
  forgetStoreMemories();
  // The saved mark equals the present one, so the same move isn't found twice.
  expect(await findFunctionStock(store)).toBe(false);
});

test("devices wait for turns of their own, each for the same one until buyers see everything", () => {
  const drawTurn = () => {
    forgetStoreMemories();
    return countTimeToTurn(store.id);
  };
  const turns = Array.from({ length: 20 }, drawTurn);
  // The shortest turn is 5 seconds, which leaves room for a slow run.
  expect(Math.min(...turns)).toBeGreaterThan(1_000);
  expect(Math.max(...turns) - Math.min(...turns)).toBeGreaterThan(10_000);
  // Nothing is forgotten in between, so the last turn stands and its remaining time can only
  // shrink.
  expect(countTimeToTurn(store.id)).toBeLessThanOrEqual(turns.at(-1) ?? 0);
});
