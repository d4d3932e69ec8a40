/*
 * Runs back navigation as a whole, with a small shop page, the layer provider and the confirm
 * dialog, and checks what presses of back do. The shop's state lives in one store: the shell reads
 * and writes it for the navigation, the page draws from it, and the tests change and inspect it.
 * Most steps move a faked clock on, because part of the work after a press is delayed. The store
 * and the history outlive a test, so each one begins from a reset store and a new entry.
 */
import { act, StrictMode, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { create } from "zustand";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { type ConfirmRequest, GlobalConfirmDialog } from "../feedback/GlobalConfirmDialog";
import { BackLayerProvider } from "./BackLayerProvider";
import type { BackNavigationShell, BackPressDetail } from "./backNavigationController";
import { normalizeBackNavigationTab } from "./backNavigationTabs";
import { isGestureDebugEnabled } from "./gestureDebug";
import { useBackLayer } from "./useBackLayer";
import { useBackNavigation } from "./useBackNavigation";

/** A shop's shell, as small as it can be: a tab, a side menu, a dialog, and layers that pass the test's own `close`. */
interface Shop {
  activeTab: string;
  /** Pages that whoever works here now doesn't have. */
  othersTabs: string[];
  isMenuOpen: boolean;
  confirmDialog: ConfirmRequest | null;
  layers: { id: string; close: () => void }[];
}

const EMPTY_SHOP: Shop = { activeTab: "pos", othersTabs: [], isMenuOpen: false, confirmDialog: null, layers: [] };
const useShop = create<Shop>(() => EMPTY_SHOP);

/**
 * Each function reads the store when it is called, so the navigation doesn't work with the tab or
 * dialog of an older render.
 */
const shell: BackNavigationShell = {
  getActiveTab: () => useShop.getState().activeTab,
  setActiveTab: (activeTab) => useShop.setState({ activeTab }),
  mayOpenTab: (tab) => !useShop.getState().othersTabs.includes(tab),
  getConfirmDialog: () => useShop.getState().confirmDialog,
  setConfirmDialog: (confirmDialog) => useShop.setState({ confirmDialog }),
  isMobileMenuOpen: () => useShop.getState().isMenuOpen,
  setIsMobileMenuOpen: (isMenuOpen) => useShop.setState({ isMenuOpen }),
  isChatIsolated: false,
};

let root: Root;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  root = createRoot(document.createElement("div"));
  useShop.setState(EMPTY_SHOP);
  // An entry without state to start from. Its query lets a test see that the open parameter is
  // added beside what the address already has.
  history.pushState(null, "", "/login?from=test");
});

afterEach(() => {
  act(() => root.unmount());
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function Layer({ id, close }: Shop["layers"][number]) {
  useBackLayer({ id, close, isOpen: true });
  return null;
}

function ShopPage({ isChatIsolated = false }) {
  const { activeTab, confirmDialog, layers } = useShop();
  // State keeps one shell object over all renders, and the copy lets a test isolate the chat
  // without changing the shared shell.
  const [ownShell] = useState({ ...shell, isChatIsolated });
  useBackNavigation(ownShell, { activeTab });
  // The dialog may hand over a value or a function of the previous one, while the shell takes only
  // a value. The function gets the store's current dialog, not the one last drawn.
  const setConfirmDialog = (next: React.SetStateAction<ConfirmRequest | null>) =>
    shell.setConfirmDialog(typeof next === "function" ? next(shell.getConfirmDialog()) : next);
  return (
    <>
      {layers.map((layer) => (
        <Layer key={layer.id} {...layer} />
      ))}
      <GlobalConfirmDialog
        confirmDialog={confirmDialog}
        setConfirmDialog={setConfirmDialog}
        notification={null}
        setNotification={() => {}}
      />
    </>
  );
}

async function openShop({ isChatIsolated = false, ...shop }: Partial<Shop> & { isChatIsolated?: boolean } = {}) {
  // Set before the first render, so the navigation starts at this tab. Fields that are not given
  // keep their empty values.
  useShop.setState(shop);
  const page = (
    <StrictMode>
      <QuorviLanguageProvider>
        <BackLayerProvider>
          <ShopPage isChatIsolated={isChatIsolated} />
        </BackLayerProvider>
      </QuorviLanguageProvider>
    </StrictMode>
  );
  await act(async () => root.render(page));
}

async function change(shop: Partial<Shop>): Promise<void> {
  await act(async () => useShop.setState(shop));
  await pass(200);
}

const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

async function goBack(): Promise<void> {
  history.back();
  await pass(100);
}

const isAskedToLeave = () => useShop.getState().confirmDialog?.title === "¿Desea cerrar Quorvi?";

test("back leads through the tabs, and at the first one to a question that back takes away again", async () => {
  await openShop();
  for (const activeTab of ["inventory", "crm"]) await change({ activeTab });
  expect(location.search).toBe("?from=test&open=crm");
  expect(history.state).toMatchObject({ quorviInternalTab: "crm", quorviInternalStack: ["pos", "inventory", "crm"] });
  for (const activeTab of ["inventory", "pos"]) {
    await goBack();
    expect(useShop.getState().activeTab).toBe(activeTab);
  }
  // At the first tab a press asks, the next one only takes the question away, and the one after
  // asks again.
  for (const isAsked of [true, false, true]) {
    await goBack();
    expect(isAskedToLeave()).toBe(isAsked);
  }
  expect(useShop.getState().activeTab).toBe("pos");
});

test("an application opened at another tab returns to the first one before it asks", async () => {
  await openShop({ activeTab: "orders" });
  // The first tab is put beneath the orders at the start, so the first press has somewhere to go.
  expect(history.state).toMatchObject({ source: "mount-open-target", quorviInternalStack: ["pos", "orders"] });
  await goBack();
  expect(useShop.getState().activeTab).toBe("pos");
  expect(isAskedToLeave()).toBe(false);
  await goBack();
  expect(isAskedToLeave()).toBe(true);
});

test("whoever takes a device over goes back to the first tab, and never to a page that only the one before them had", async () => {
  await openShop();
  for (const activeTab of ["finances", "pos", "crm"]) await change({ activeTab });
  await change({ othersTabs: ["finances"] });
  // The first press goes from crm to pos and the second asks. The finances tab, visited earlier
  // and now refused by mayOpenTab, appears at neither.
  for (const isAsked of [false, true]) {
    await goBack();
    expect(useShop.getState().activeTab).toBe("pos");
    expect(isAskedToLeave()).toBe(isAsked);
  }
});

test("the chat as an application of its own never leads to the shop", async () => {
  await openShop({ activeTab: "internalChat", isChatIsolated: true });
  await goBack();
  expect(useShop.getState().activeTab).toBe("internalChat");
  expect(isAskedToLeave()).toBe(true);
});

test("who confirms leaves the page, whatever was opened before", async () => {
  await openShop();
  await change({ activeTab: "crm" });
  await change({ activeTab: "pos" });
  for (let presses = 0; presses < 3; presses++) await goBack();
  expect(isAskedToLeave()).toBe(true);
  const confirm = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Cerrar Quorvi");
  // Nothing fails here if the button is missing; the path checked below would then still be
  // /login.
  await act(async () => confirm?.click());
  await pass(1_000);
  // The oldest entry of the tab: a browser would be on the page before this one.
  expect(location.pathname).toBe("/");
  expect(history.state).toBeNull();

  await change({ activeTab: "orders" });
  await change({ activeTab: "crm" });
  await goBack();
  expect(useShop.getState().activeTab).toBe("orders");
});

test("after windows that were closed by their own buttons, back leads to the first tab and then asks", async () => {
  await openShop();
  await change({ activeTab: "inventory" });
  // Each window leaves a history entry behind when it goes. A single press has to get past both
  // and still reach the first tab.
  for (const id of ["product", "photo"]) {
    await change({ layers: [{ id, close: () => {} }] });
    await change({ layers: [] });
  }
  await goBack();
  expect([useShop.getState().activeTab, isAskedToLeave()]).toEqual(["pos", false]);
  await goBack();
  expect([useShop.getState().activeTab, isAskedToLeave()]).toEqual(["pos", true]);
});

test("after windows that made way for one another, each press closes one of those beneath", async () => {
  await openShop();
  const listOpen = () => useShop.getState().layers.map(({ id }) => id);
  // Closing a window draws the ones before it: with window, channel and listings open, closing
  // listings keeps window and channel.
  const draw = (...ids: string[]) =>
    ids.map((id, place) => ({ id, close: () => useShop.setState({ layers: draw(...ids.slice(0, place)) }) }));
  const page = ["window", "channel", "listings"];
  for (let count = 1; count <= page.length; count++) await change({ layers: draw(...page.slice(0, count)) });
  // Each dialog takes the place of the one before at a depth of four, so the entries of detail and
  // product name layers that are gone.
  for (const dialog of ["detail", "product", "variants"]) await change({ layers: draw(...page, dialog) });
  const left: string[][] = [];
  for (let presses = 0; presses < 4; presses++) {
    await goBack();
    left.push(listOpen());
  }
  expect(left).toEqual([page, ["window", "channel"], ["window"], []]);
});

test("a layer that refuses to close takes each press, and the form beneath stays open", async () => {
  await openShop({ activeTab: "inventory" });
  // Both are mocks that leave the store alone, so neither layer goes and the calls tell which one
  // was asked.
  const [closeForm, refuse] = [vi.fn(), vi.fn()];
  await change({ layers: [{ id: "form", close: closeForm }] });
  await change({
    layers: [
      { id: "form", close: closeForm },
      { id: "saving", close: refuse },
    ],
  });
  for (let presses = 0; presses < 3; presses++) await goBack();
  expect(refuse).toHaveBeenCalledTimes(3);
  expect(closeForm).not.toHaveBeenCalled();
  expect(useShop.getState().activeTab).toBe("inventory");
});

test("where a form asks before it closes, back takes the question away, and the form asks again only when it is told", async () => {
  const ask = () => useShop.setState({ confirmDialog: { title: "Salir sin guardar" } });
  await openShop();
  await change({ layers: [{ id: "settings", close: ask }] });
  // The close changes only the question, so the settings layer stays open through all four
  // presses: the odd ones ask, the even ones dismiss.
  for (const isAsked of [true, false, true, false]) {
    await goBack();
    expect(useShop.getState().confirmDialog !== null).toBe(isAsked);
  }
});

test("a press that comes while a layer is still closing is not lost", async () => {
  await openShop();
  const turnBackPage = vi.fn();
  const guide = { id: "guide", close: turnBackPage };
  await change({ layers: [guide] });
  await change({ layers: [guide, { id: "help", close: () => {} }] });
  // The help layer goes without a press and leaves its entry behind, so the presses below start
  // from an outdated entry.
  await change({ layers: [guide] });
  for (let presses = 0; presses < 3; presses++) {
    history.back();
    // At 3 ms apart, a press arrives before the work of the last one is finished. One close has
    // run by the end of the loop, and the other two follow within the 200 ms below.
    await pass(3);
  }
  expect(turnBackPage).toHaveBeenCalledTimes(1);
  await pass(200);
  expect(turnBackPage).toHaveBeenCalledTimes(3);
});

test.each(["pos", "inventory"])("at %s a screen that closes a part of its own keeps the tab", async (activeTab) => {
  await openShop({ activeTab });
  let openParts = 2;
  const closePart = (event: Event) => {
    const { detail } = event as CustomEvent<BackPressDetail>;
    // Setting handled tells the navigation that the press is used up. With two parts open the
    // first two presses are taken; the third finds 0 and goes on to the tab or the question.
    detail.handled = openParts > 0;
    openParts--;
  };
  window.addEventListener("velmork:back", closePart);
  for (const left of [1, 0]) {
    await goBack();
    expect(openParts).toBe(left);
    expect(useShop.getState()).toMatchObject({ activeTab, confirmDialog: null });
  }
  await goBack();
  window.removeEventListener("velmork:back", closePart);
  expect([useShop.getState().activeTab, isAskedToLeave()]).toEqual(["pos", activeTab === "pos"]);
});

test("the side menu closes before the tab changes, and a file picker keeps the press to itself", async () => {
  await openShop({ activeTab: "inventory" });
  await change({ isMenuOpen: true });
  // While this flag is set a press changes neither menu nor tab. Once it is cleared, the next
  // press closes the menu and the one after leaves the tab.
  window.__quorviNativeFilePickerOpen = true;
  await goBack();
  expect(useShop.getState()).toMatchObject({ activeTab: "inventory", isMenuOpen: true });
  window.__quorviNativeFilePickerOpen = false;
  await goBack();
  expect(useShop.getState()).toMatchObject({ activeTab: "inventory", isMenuOpen: false });
  await goBack();
  expect(useShop.getState().activeTab).toBe("pos");
});

test("six tabs are remembered; after that only trends, opened from the inventory, adds an entry", async () => {
  await openShop();
  const entriesFor = async (activeTab: string) => {
    const before = history.length;
    await change({ activeTab });
    return history.length - before;
  };
  // Together with pos these make six. Inventory is the seventh and adds no entry.
  for (const tab of ["orders", "crm", "admin", "catalog", "support"]) expect(await entriesFor(tab)).toBe(1);
  expect(await entriesFor("inventory")).toBe(0);
  expect(await entriesFor("trends")).toBe(1);
  expect(await entriesFor("fiados")).toBe(0);
  // The stack moves on even where the history gets no entry: pos, orders and crm fell out as the
  // last three tabs came in, which keeps it at six.
  expect(history.state.quorviInternalStack).toEqual(["admin", "catalog", "support", "inventory", "trends", "fiados"]);
});

test("on Android a press with nowhere to go back to asks all the same, and a yes puts the application behind", async () => {
  const { calls } = openAndroidShell({ App: { minimizeApp: undefined } });
  const { createBackNavigationController } = await import("./backNavigationController");
  const controller = createBackNavigationController(shell, undefined);
  const stop = controller.start();
  expect(controller.start()).toBe(stop);
  // With the step back doing nothing, no popstate follows, as when there is no entry to return to.
  const stepBack = vi.spyOn(history, "back").mockImplementation(() => {});
  window.dispatchEvent(new CustomEvent("quorvi:native-back-button"));
  // At 239 ms after the press there is still no question; 100 ms more and it is there.
  await pass(239);
  expect(isAskedToLeave()).toBe(false);
  await pass(100);
  expect(isAskedToLeave()).toBe(true);

  const { confirmDialog } = useShop.getState();
  await confirmDialog?.action?.();
  stop();
  // A question can outlive the navigation that asked it. Run after the stop, its action adds no
  // second call to the plugin.
  await confirmDialog?.action?.();
  expect(calls).toEqual([expect.objectContaining({ plugin: "App", method: "minimizeApp" })]);
  expect(stepBack).toHaveBeenCalledTimes(1);
});

test("support sees each decision while the switch is on, also after a reload without it", async () => {
  const log = vi.spyOn(console, "info").mockImplementation(() => {});
  const decisions = () => log.mock.calls.map(([, { decision }]) => decision).filter(Boolean);
  history.pushState(null, "", "/?debugGestures=1");
  await openShop({ activeTab: "crm" });
  // Takes the switch out of the address but keeps the state, and the decisions below are logged
  // all the same.
  history.replaceState(history.state, "", "/?open=crm");
  await goBack();
  expect(decisions()).toEqual(["applyInternalHistoryState", "waitForLayerSettle"]);
  expect(log).toHaveBeenCalledWith(
    "[Quorvi gestures]",
    expect.objectContaining({ source: "backController", targetTab: "pos", activeTab: "crm", listenerCount: 1 }),
  );
  // A value of 0 turns the switch off, and it stays off at the plain address that follows.
  history.pushState(null, "", "/?debugGestures=0");
  expect(isGestureDebugEnabled()).toBe(false);
  history.pushState(null, "", "/");
  expect(isGestureDebugEnabled()).toBe(false);
});

// Spaces around a value, letter case and underscores don't matter here, and other words such as
// Ventas can name a tab. The value "constructor" matters because plain objects inherit that key,
// so a bare lookup in one would find a function instead of nothing.
test.each([
  { value: " customOrders ", tab: "customOrders" },
  { value: "CUSTOM_ORDERS", tab: "customOrders" },
  { value: "Ventas", tab: "pos" },
  { value: "authorization", tab: "admin" },
  { value: "constructor", tab: undefined },
  { value: null, tab: undefined },
])("$value names the tab $tab", ({ value, tab }) => {
  expect(normalizeBackNavigationTab(value)).toBe(tab);
});
