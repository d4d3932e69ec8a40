/*
 * Takes people with different rights along each listed way into a page and compares where they end
 * up with what their rights allow. The ways come from the table of addresses, the notices, the
 * menu and a few direct calls. A small layout runs the two hooks that act on pending navigation
 * and on pages somebody can't open. Outcomes are gathered by name and compared once at the end, so
 * one failure shows all the ways that differ.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import { readPendingNotificationNavigation } from "../../core/startup/notificationIntent";
import { LOCAL_NOTIFICATION_EVENTS } from "../../notifications/noticeEvents";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { usePendingNavigation } from "../notifications/pendingNavigation";
import { useNotices } from "../services/notices";
import { type TabId, tabIds } from "../settings/tabIds";
import { useCollections } from "../state/collections";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { useLeaveUnavailableTab } from "./leaveUnavailableTab";
import { openCustomerInCrm } from "./openCustomer";
import { openCustomerOrder } from "./openCustomerOrder";
import { openOrderActions } from "./openOrderActions";
import { handleAppTabSelect } from "./selectTab";
import { openEnvios99Connect } from "./shippingAccount";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

const everybodys: TabId[] = ["pos", "crm", "inventory", "suppliers", "imports", "catalog", "internalChat", "support"];
/**
 * Taken from tabIds, so a new tab is expected of administrators, and tried from the menu, without
 * a change here.
 */
const administrators: TabId[] = tabIds.filter((tab) => tab !== "restaurantHome");

const PEOPLE: Record<string, { profile: Partial<TeamProfile>; pages: TabId[] }> = {
  "the owner": { profile: { role: "master", isOwner: true }, pages: administrators },
  "an administrator": { profile: { role: "master" }, pages: administrators },
  "a cashier without rights": { profile: { role: "sales", permissions: [] }, pages: everybodys },
  "a bookkeeper": { profile: { role: "sales", permissions: ["finances"] }, pages: [...everybodys, "finances"] },
};

interface Way {
  /**
   * Expectations and outcomes are stored under this name, so it has to be unique: of two equal
   * ones, the later would hide the earlier.
   */
  name: string;
  to: TabId;
  /** For whoever can't go there, where something else of it is theirs. */
  otherwise?: TabId;
  go: () => unknown;
}

/**
 * Gives back a function, so that nothing is queued while the list of ways is being built.
 */
const follow =
  (url: string, data: object = {}) =>
  () =>
    queueNotificationNavigation({ url, data: { url, ...data } });

/** Of the addresses that notices, shortcuts and links from outside have, in this version and in earlier ones. */
const addresses: Record<string, TabId> = {
  "/?open=pos": "pos",
  "/?open=pos&panel=catalog-inbox": "pos",
  "/?open=orders": "orders",
  "/?open=orders&orderId=o1": "orders",
  "/?open=custom-orders": "customOrders",
  "/?open=inventory": "inventory",
  "/?open=suppliers": "suppliers",
  "/?open=finances": "finances",
  "/?open=finances&panel=deudas": "finances",
  "/?open=fiados": "fiados",
  "/?open=chats": "internalChat",
  "/?open=support": "support",
  "/?open=admin": "admin",
  "/?open=admin&panel=marketplaces": "admin",
  "/?open=admin&panel=profiles": "admin",
};

/**
 * This address isn't in the table above, so its notices would wrongly be expected at "pos" by the
 * fallback below.
 */
const notices = Object.values(LOCAL_NOTIFICATION_EVENTS).filter(({ deeplink }) => deeplink !== "/?open=sync");

const ways: Way[] = [
  ...Object.entries(addresses).map(([address, to]) => ({ name: `the address ${address}`, to, go: follow(address) })),
  ...notices.map(({ id, deeplink, sourceModule }) => ({
    name: `the notice ${id}`,
    to: addresses[deeplink] ?? "pos",
    otherwise: /^authorization_(approved|rejected)$/.test(id) ? ("pos" as const) : undefined,
    go: follow(deeplink, { type: id, sourceModule }),
  })),
  ...administrators.map((to) => ({ name: `the menu's ${to}`, to, go: () => handleAppTabSelect(to) })),
  { name: "a sale's customer", to: "crm", go: () => openCustomerInCrm({ customerId: "c1" }) },
  { name: "a customer's order", to: "orders", go: () => openCustomerOrder({ id: "o1", customerId: "c1" }) },
  { name: "the order of store credit", to: "orders", go: () => openOrderActions({ id: "o1" }, "pos") },
  { name: "the account at the carriers", to: "pos", go: openEnvios99Connect },
];

/** What the layout does with where somebody is. */
function Layout() {
  useLeaveUnavailableTab();
  usePendingNavigation();
  return null;
}

beforeEach(() => {
  // These modules are switched on so that a person's rights, not the store's settings, decide the
  // outcome.
  const modules = { fiadosEnabled: true, importsEnabled: true, internalChatEnabled: true, catalogEnabled: true };
  useCollections.setState({ ...useCollections.getInitialState(), stores: [{ id: "s1", ...modules }] });
});

test.each(Object.entries(PEOPLE))(
  "whatever leads %s to a page arrives there, or says who can open it",
  async (id, { profile, pages }) => {
    useSession.setState({
      activeStoreId: "s1",
      selectedProfile: { id, storeId: "s1", name: id, role: "sales", ...profile },
    });
    show(<Layout />);
    const outcomes: Record<string, string> = {};
    const expected: Record<string, string> = {};
    for (const { name, to, otherwise, go } of ways) {
      // The start has to differ from the goal, or staying put would pass for arriving. Both
      // possible starts are open to everybody in PEOPLE.
      const start = to === "crm" ? "pos" : "crm";
      const arrival = pages.includes(to) ? to : otherwise;
      // For "finances", the bookkeeper is expected at "finances", while the cashier without rights
      // stays where they started: "crm: Pídeselo a un administrador".
      expected[name] = arrival ?? `${start}: Pídeselo a un administrador`;
      await act(async () => {
        setActiveTab(start);
        useNotices.setState({ notification: null });
        useNavigation.setState({ hasUserNavigated: false });
      });
      await act(async () => go());
      // Queued navigation is finished once nothing is pending; ways that queue nothing pass at
      // once. The empty act after it lets the remaining updates settle before the state is read.
      await vi.waitFor(() => expect(readPendingNotificationNavigation()).toBeNull());
      await act(async () => {});
      const { activeTab } = useNavigation.getState();
      const notice = useNotices.getState().notification?.msg;
      // A refusal is cut down to its advice, which is all that the expectation holds. Any other
      // notice stays whole and makes the comparison fail, even if the right page was reached.
      const advice = notice?.match(/Pídeselo a un administrador/)?.[0] ?? notice;
      outcomes[name] = notice ? `${activeTab}: ${advice}` : activeTab;
    }
    expect(outcomes).toEqual(expected);
  },
);
