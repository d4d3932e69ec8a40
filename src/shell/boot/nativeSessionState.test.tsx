/*
 * Mounts a small component around the hook that keeps the open page on Android, and compares the
 * tab in the navigation state with the one in `localStorage`. A test either stores an entry itself
 * or lets the hook write one, and mounting then plays the part of an application start. Session,
 * navigation, address and storage outlive a test, so they are set anew before each one, and the
 * clock stands at a fixed time.
 */
import { Capacitor } from "@capacitor/core";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useShellBackNavigation } from "../services/backNavigation";
import type { TabId } from "../settings/tabIds";
import { isPageAskedFor, setActiveTab, useNavigation } from "../state/navigation";
import { type AuthUser, useSession } from "../state/session";
import { useNativeSessionState } from "./nativeSessionState";

const show = prepareTestPage();
/**
 * Made of person and store only. The profile is in the value, so another profile's entry is found
 * under this key too and has to be refused by its `profileId`.
 */
const KEY = "quorvi-native-session-v1:ana:faro";
const DAY_MS = 86_400_000;

beforeEach(() => {
  localStorage.clear();
  history.replaceState(null, "", "/login");
  vi.useFakeTimers({ now: new Date("2026-05-10T12:00:00Z") });
  vi.spyOn(Capacitor, "isNativePlatform").mockReturnValue(true);
  vi.spyOn(Capacitor, "getPlatform").mockReturnValue("android");
  useSession.setState({ authUser: { uid: "ana" } as AuthUser, activeStoreId: "faro", authLoading: false });
  useNavigation.setState({ activeTab: "pos", hasUserNavigated: false });
});

function Tabs({ tabs = ["pos", "orders", "finances", "catalog"] }: { tabs?: TabId[] }) {
  // It writes the open page into the address, which then asks for nothing.
  useShellBackNavigation();
  useNativeSessionState("caja", tabs);
  return null;
}

const save = (change: object = {}) => {
  const savedAt = new Date().toISOString();
  localStorage.setItem(
    KEY,
    JSON.stringify({ version: 1, activeTab: "finances", profileId: "caja", savedAt, ...change }),
  );
};
const readSaved = () => JSON.parse(localStorage.getItem(KEY) ?? "{}").activeTab;
const readTab = () => useNavigation.getState().activeTab;

test("the page that was open is open again after Android ended the application", () => {
  show(<Tabs />);
  act(() => setActiveTab("orders"));
  expect(readSaved()).toBe("orders");

  show(null);
  // With the component gone no hook hears this change, so `orders` is still the stored page when
  // the next mount reads it.
  setActiveTab("pos");
  show(<Tabs />);
  expect([readTab(), readSaved()]).toEqual(["orders", "orders"]);
});

// The dates are written out because the table is built before `beforeEach` sets the clock. Month 4
// is May, so they count back from the same noon: six days are 518,400,000 ms, within the limit of
// 604,800,000, and eight are 691,200,000, beyond it.
test.each<{ name: string; change?: object; address?: string; entry?: object; tabs?: TabId[]; opened: TabId }>([
  { name: "after six days", change: { savedAt: new Date(Date.UTC(2026, 4, 10, 12) - 6 * DAY_MS) }, opened: "finances" },
  { name: "after eight days", change: { savedAt: new Date(Date.UTC(2026, 4, 10, 12) - 8 * DAY_MS) }, opened: "pos" },
  { name: "when the clock was set back", change: { savedAt: "2026-05-11T00:00:00Z" }, opened: "pos" },
  { name: "for another profile", change: { profileId: "bodega" }, opened: "pos" },
  { name: "when the profile may no longer see it", tabs: ["pos", "orders"], opened: "pos" },
  { name: "when a notification asks for a page", address: "/?open=orders", opened: "pos" },
  {
    name: "after a reload, with its own address",
    address: "/?open=orders",
    entry: { quorviInternalStack: [] },
    opened: "finances",
  },
  { name: "when the chat's own icon was tapped", address: "/?source=chat_pwa", opened: "pos" },
])("$name the start shows $opened", ({ change, address = "/login", entry = null, tabs, opened }) => {
  save(change);
  history.replaceState(entry, "", address);
  // Has to follow `replaceState`, since it judges this row's address. When it is true, the hook
  // doesn't read the saved page and `pos` stays.
  useNavigation.setState({ hasUserNavigated: isPageAskedFor() });
  show(<Tabs tabs={tabs} />);
  expect(readTab()).toBe(opened);
});

test("who has already gone to another page stays there", () => {
  save();
  // Holds the hook back until the person has moved. It then finds `hasUserNavigated` set, skips
  // the stored `finances` and writes `pos` over it.
  useSession.setState({ authLoading: true });
  show(<Tabs />);
  act(() => useNavigation.setState({ hasUserNavigated: true }));
  act(() => useSession.setState({ authLoading: false }));
  expect([readTab(), readSaved()]).toEqual(["pos", "pos"]);
});

// `admin` is in neither menu, so `pos` is stored in its place. Where `pos` isn't allowed either,
// nothing is written and the empty fallback object gives `undefined`.
test.each<{ tabs: TabId[]; saved: string | undefined }>([
  { tabs: ["pos", "orders"], saved: "pos" },
  { tabs: ["orders"], saved: undefined },
])("a page that isn't in the menu of $tabs is kept as $saved", ({ tabs, saved }) => {
  setActiveTab("admin");
  show(<Tabs tabs={tabs} />);
  expect(readSaved()).toBe(saved);
});
