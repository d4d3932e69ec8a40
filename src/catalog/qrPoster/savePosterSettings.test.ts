/*
 * Checks that saving a poster keeps the later of two changes, both in the cloud and in what the
 * application shows. The cloud first holds a change of 2 January. An older one must then yield to
 * it, and a newer one must replace it.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createPosterSettingsSaver } = await import("./savePosterSettings");

test("a poster that waited for the network doesn't undo what another device has changed since", async () => {
  setAccountDataOwner(session.ownerUid);
  const other = { phoneText: "other", updatedAt: "2026-01-02T10:00:00.000Z" };
  await cloud((account) => account.set("stores", "s1", { catalogQrSettings: other }));
  let shown: unknown;
  const persistCatalogQrSettings = createPosterSettingsSaver({
    getActiveStoreId: () => "s1",
    onStoreChanged: (_storeId, { catalogQrSettings }) => (shown = catalogQrSettings),
  });
  // Pairs the cloud's settings with the last ones reported to the application.
  const readKept = async () => [await cloud((account) => account.get("stores", "s1")?.catalogQrSettings), shown];
  // The application is told twice here: first of the waiting change, then of the newer one that
  // the transaction found.
  await persistCatalogQrSettings({ phoneText: "waited", updatedAt: "2026-01-01T10:00:00.000Z" });
  expect(await readKept()).toEqual([other, other]);

  const own = { phoneText: "own", updatedAt: "2026-01-03T10:00:00.000Z" };
  await persistCatalogQrSettings(own);
  expect(await readKept()).toEqual([own, own]);
});
