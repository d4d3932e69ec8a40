import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useImportDrafts } from "../state/importDrafts";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { onOrderEditRequestResolved, useMenuDrafts } from "./handOffs";

const show = prepareTestPage();

function Listener() {
  useMenuDrafts();
  return null;
}

beforeEach(() => {
  useImportDrafts.setState({ drafts: [], requested: 0 });
  // It tells that the test's page has nowhere to keep the dishes.
  vi.spyOn(console, "warn").mockReturnValue();
  useCollections.setState({ stores: [{ id: "s1" }] });
  useSession.setState({ activeStoreId: "s1" });
  useNavigation.setState({ activeTab: "pos", isMobileMenuOpen: true });
});

const soup = { name: "Ajiaco", price: 28_000 };

test.each([
  { drafts: [soup, { name: " " }], taken: [soup], activeTab: "inventory" },
  { drafts: [{ name: "" }, {}], taken: [], activeTab: "pos" },
  { drafts: undefined, taken: [], activeTab: "pos" },
])("of the dishes $drafts the page $activeTab gets $taken", ({ drafts: given, taken, activeTab }) => {
  show(<Listener />);
  const event = new CustomEvent("quorvi:prepare-restaurant-menu-drafts", { detail: { drafts: given } });
  act(() => window.dispatchEvent(event));
  const { drafts, requested } = useImportDrafts.getState();
  expect(drafts.map(({ draft }) => draft)).toEqual(taken);
  expect(requested).toBe(taken.length);
  expect(useNavigation.getState()).toMatchObject({ activeTab, isMobileMenuOpen: activeTab === "pos" });
});

test.each([
  { resolved: " p7 ", isOver: true },
  { resolved: "p8", isOver: false },
  { resolved: "", isOver: false },
])("an order to change is done with when the cart tells of '$resolved': $isOver", ({ resolved, isOver }) => {
  useRequests.setState({ orderEditRequest: { requestedAt: "2026-05-10T12:00:00Z", order: { id: "p7" } } });
  onOrderEditRequestResolved(resolved);
  expect(useRequests.getState().orderEditRequest === null).toBe(isOver);
});
