/*
 * Checks that a device's access follows later writes to its profile, with no further call from the
 * device.
 */
import { expect, test } from "vitest";
import { Database } from "../database";
import { followWrites } from "../followWrites";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";
import { findDeviceAccess } from "./deviceAccess";
import { profileFollower } from "./followProfiles";

test("a device may keep files by what its profile may now, in the stores where it works now, and none without it", async () => {
  const database = await Database.open();
  followWrites(database, [profileFollower]);
  const luis = { id: "luis", storeId: "s1", role: "sales", permissions: ["catalog_manage", "stores_manage_all"] };
  await letDeviceIn({ database }, { ownerUid: "ana", deviceUid: "till", profile: luis });
  const readAccess = () => findDeviceAccess(database, "ana", "till");
  // `stores_manage_all` lifts the limit to one store, so `storeId` is null.
  expect(readAccess()).toMatchObject({ storeId: null, folders: ["category", "storeMedia", "supplierInvoices"] });

  const change = { permissions: ["inventory_edit"] };
  // The new list replaces the old one, so `stores_manage_all` is gone and the access narrows to
  // `s1`.
  await withStore({ database }, "ana", (account) => account.update("profiles", "luis", change));
  const folders = ["inventoryMedia", "category", "supplierInvoices", "invoiceScannerSources"];
  // The follower runs in a change of its own after this write, hence the polling. Arrays must
  // match in full, so `storeMedia` has to be gone.
  await expect.poll(readAccess).toMatchObject({ storeId: "s1", folders });

  await withStore({ database }, "ana", (account) => account.delete("profiles", "luis"));
  // Without a profile, `renewDevices` deletes the access instead of renewing it.
  await expect.poll(readAccess).toBeUndefined();
});
