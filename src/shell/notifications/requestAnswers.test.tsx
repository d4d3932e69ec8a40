/*
 * Feeds requests into the collections as the cloud would and reads the banner that the hook shows
 * for them. A request has to be heard as pending first, because only awaited ids are told; its
 * answer then comes as the same id with another status. Mounting and unmounting the empty
 * component plays the part of opening and closing the application, with the awaited ids kept in
 * device storage between.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { setNotification, useNotices } from "../services/notices";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { findAnswerDialog, useRequestAnswers, wasAnswerTold } from "./requestAnswers";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// tellAnswer plays the chime before it shows the banner.
vi.mock("../../core/runtime/sounds", () => ({ playNotificationChime() {} }));

const show = prepareTestPage();
const [luis, sara] = ["luis", "sara"].map(
  (id): TeamProfile => ({ id, storeId: "s1", name: id, role: "sales", permissions: [] }),
);

function Alerts() {
  useRequestAnswers();
  return null;
}

/**
 * The act makes the hook's effect run before the next line, so a banner can be read straight away.
 */
const enter = (selectedProfile: TeamProfile | undefined) =>
  act(() => useSession.setState({ activeStoreId: "s1", selectedProfile: selectedProfile ?? null }));
const hear = (
  collection: "discount_requests" | "authorization_logs",
  record: { id: string; [field: string]: unknown },
) => act(() => mergeRowsIntoState(collection, [{ storeId: "s1", ...record }]));
/**
 * Reading also takes the banner away, so a later null means that nothing new was told.
 */
const readBanner = () => {
  const { notification } = useNotices.getState();
  setNotification(null);
  return notification;
};

beforeEach(() => {
  useCollections.setState({ ...useCollections.getInitialState(), stores: [{ id: "s1" }], profiles: [] });
  // Starts away from the till, so that the action's move to "pos" can be seen.
  useNavigation.setState({ activeTab: "crm" });
  void enter(luis);
  show(<Alerts />);
});

/**
 * A discount names who asked in cashierId, an authorization in profileId; the hook has to match
 * both to the open profile.
 */
const discount = { id: "r1", cashierId: "luis", customerName: "Marta", requestedDiscount: 15 };
const change = { id: "a1", type: "sale_adjustment", requestedAction: "edit", originalSale: { total: 21_000 } };

test("on whatever page they are, cashiers read what was decided, once, and go on from there", () => {
  hear("discount_requests", { ...discount, status: "pending" });
  expect(readBanner()).toBeNull();
  hear("discount_requests", { ...discount, status: "approved", approvedDiscount: 12.3457 });
  const banner = readBanner();
  expect(banner).toMatchObject({ msg: "Descuento de 12,35% aprobado para Marta.", type: "success" });
  expect(wasAnswerTold("r1")).toBe(true);
  // As a tap on the push about it does.
  expect(findAnswerDialog("r1")).toBe("pending-approvals");
  hear("authorization_logs", { ...change, profileId: "luis", status: "pending" });
  expect(readBanner()).toBeNull();
  // The banner was kept from before, since readBanner has already removed it from the state.
  act(() => void banner?.action?.onClick());
  expect(useNavigation.getState().activeTab).toBe("pos");
  expect(useRequests.getState().tillDialog).toBe("pending-approvals");
});

test("an answer that came while Quorvi was closed is told when it opens", () => {
  hear("discount_requests", { ...discount, id: "r2", status: "pending" });
  show(null);
  hear("discount_requests", { ...discount, id: "r2", status: "rejected" });
  // The new mount reads r2 back from storage as awaited and finds it rejected.
  show(<Alerts />);
  expect(readBanner()).toMatchObject({ msg: "No te aprobaron el descuento de 15% para Marta." });
  // Telling removed r2 from the stored ids, so a third mount has nothing left to tell.
  show(null);
  show(<Alerts />);
  expect(readBanner()).toBeNull();
});

test("an answer for somebody else waits until their profile is open", () => {
  hear("authorization_logs", { ...change, profileId: "sara", status: "pending" });
  hear("authorization_logs", { ...change, profileId: "sara", status: "rejected" });
  // The id stays awaited: it is only taken off the set when the asker's profile is the open one.
  expect(readBanner()).toBeNull();
  void enter(sara);
  expect(readBanner()).toMatchObject({ msg: "No te aprobaron cambiar la venta de $\u00a021.000.", type: "warning" });
});

test("who asked for a change of store credit isn't told that it was refused: the administrator makes it", () => {
  // The layaway kind is what changes the wording; the status is a plain rejection as in the test
  // before.
  const asked = { ...change, id: "a2", profileId: "luis", originalSale: { total: 21_000, transactionKind: "layaway" } };
  hear("authorization_logs", { ...asked, status: "pending" });
  hear("authorization_logs", { ...asked, status: "rejected" });
  expect(readBanner()).toMatchObject({ msg: "Un administrador ya revisó el fiado de $\u00a021.000." });
});
