/*
 * Leaves traces of a business in the session, the remembered store, the collections and the
 * navigation, resets once, then checks each place. These states are shared by the module, so the
 * filling must come before the reset.
 */
import { expect, test } from "vitest";
import { readLastStoreId, rememberLastStore } from "../boot/lastStore";
import { emptyCollections, mergeRowsIntoState, useCollections } from "../state/collections";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { resetForNewAccountStart } from "./resetForNewAccountStart";

test("after a full reset nothing of the old business is left, suppliers included", () => {
  const authUser = { uid: "ana", email: null, displayName: null, isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "centro", trustedProfileId: "caja", profileLockActive: true });
  rememberLastStore("ana", "centro");
  mergeRowsIntoState("sales", [{ id: "v1" }]);
  mergeRowsIntoState("supplier_payables", [{ id: "p1" }]);
  // Differs from the "pos" expected at the end, so a reset that left the page alone would fail.
  setActiveTab("finances");
  resetForNewAccountStart();
  expect(useCollections.getState()).toEqual(emptyCollections);
  // The sign-in survives; toMatchObject compares just the fields listed.
  expect(useSession.getState()).toMatchObject({
    authUser,
    activeStoreId: "",
    trustedProfileId: "",
    profileLockActive: false,
    needsBusinessSetup: true,
  });
  expect(readLastStoreId("ana")).toBe("");
  expect(useNavigation.getState().activeTab).toBe("pos");
});
