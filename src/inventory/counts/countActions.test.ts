// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { createCountActions } from "./countActions";
import { listCountedItems } from "./countedItems";
import type { InventoryVerificationHistory } from "./countHistory";
import { buildVerificationRows } from "./countRows";
import type { CountShell } from "./countShell";
import { createCountStore, keepCountSession } from "./countState";
import { loadVerificationHistories, loadVerificationSession } from "./countStorage";
import { getCountTexts } from "./countTexts";

const texts = getCountTexts(false);

/**
 * Opens a count on a fake shop whose shell can be overridden per test. The stock is taken out of
 * the overrides, since it belongs to the rice and not to the shell. The shirt's variant has no row
 * of its own: its code 8802 leads to the row of the shirt.
 */
function openCount({ stock = 10, ...given }: Partial<CountShell> & { stock?: number } = {}) {
  let products: InventoryProduct[] = [
    { id: "rice", name: "Arroz", barcode: "7701", stock },
    { id: "shirt", name: "Camisa", variants: [{ id: "m", name: "M", stock: 2, barcode: "8802" }] },
  ];
  const store = createCountStore("s1", null);
  const told = vi.fn();
  const listRows = () =>
    buildVerificationRows(
      listCountedItems({ products, inventoryItems: products }),
      store.getState().session,
      new Map(),
    );
  const shell: Omit<CountShell, "products" | "inventoryItems" | "rows"> = {
    storeId: "s1",
    storeName: "La Esquina",
    texts,
    selectedProfile: { id: "ana", name: "Ana" },
    canEditInventory: true,
    isMatrixAdmin: true,
    showNotification: told,
    setConfirmDialog: vi.fn(),
    onAdjustStock: vi.fn(async () => undefined),
    onLoadCloudHistories: async () => [],
    onSaveCloudHistory: async (history) => ({ ...history, cloudSavedAt: "now" }),
    onDeleteCloudHistory: async () => {},
    ...given,
  };
  // Shell and rows are put together anew at each call, so a test can change shell.isMatrixAdmin or
  // sell something and the next action sees it.
  const actions = createCountActions(store, () => ({ ...shell, products, inventoryItems: products, rows: listRows() }));
  const stop = keepCountSession(store, () => told("full"));
  const getRow = (id: string) => listRows().find(({ productId }) => productId === id) ?? expect.fail(id);
  return {
    store,
    actions,
    shell,
    told,
    stop,
    getRow,
    count(id: string, physicalStock: string) {
      actions.type(id, { physicalStock });
      actions.saveCount(getRow(id));
    },
    // Changes the goods alone and leaves the session as it is, like a sale made during the count.
    sell(id: string, units: number) {
      products = products.map((each) => (each.id === id ? { ...each, stock: Number(each.stock) - units } : each));
    },
  };
}

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

test("a count is on the device as soon as it is saved, and a sale makes no difference of it", () => {
  const { count, sell, actions, getRow, told } = openCount();
  count("rice", "10");
  expect(loadVerificationSession("s1", null).items.rice).toMatchObject({ physicalStock: 10, status: "correct" });
  // The stock falls to 6, but the saved count was compared with 10. Leaving the row or saving a
  // note without a new number must keep that 10, or the sale would show up as a surplus of 4.
  sell("rice", 4);
  // Somebody moves through the table with the keyboard, and adds a note.
  actions.leaveCount(getRow("rice"));
  actions.type("rice", { note: "Saco abierto" });
  actions.saveCount(getRow("rice"));
  expect(getRow("rice")).toMatchObject({ virtualStock: 10, difference: 0, note: "Saco abierto" });
  expect(told.mock.calls).toEqual([
    [texts.correctCountNotice, undefined],
    [texts.correctCountNotice, undefined],
  ]);

  // A new number is compared with the stock of this moment: 5 - 6 = -1.
  count("rice", "5");
  expect(getRow("rice")).toMatchObject({ virtualStock: 6, difference: -1 });
});

// Number() turns the empty text and the blank into 0, so they have to be refused as text, or they
// would count as an empty shelf.
test.each(["", " ", "-1", "."])("«%s» is no count", (typed) => {
  const { count, store, told } = openCount();
  count("rice", typed);
  expect(told).toHaveBeenCalledWith(texts.invalidPhysicalCount, "error");
  expect(store.getState().session.items).toEqual({});
});

test("whoever reads codes counts one thing after the other without a press in between", () => {
  const { actions, store, getRow, told } = openCount();
  // The first number is typed into the table, where no item is open.
  actions.type("shirt", { physicalStock: "3" });
  // Reading a code saves what was typed before and opens the item found: this one saves the
  // shirt's 3, the next one the rice's 9.
  actions.findCode("7701");
  actions.type("rice", { physicalStock: "9" });
  actions.findCode("8802");
  expect([getRow("shirt").physicalStock, getRow("rice").physicalStock]).toEqual([3, 9]);
  expect(store.getState()).toMatchObject({ openItemId: "shirt", scannedItemId: "shirt" });
  actions.findCode("9903");
  expect(told).toHaveBeenLastCalledWith("Nada de lo que cuentas tiene el código 9903.", "error");
});

test("a closed count makes room for a new one, also where the cloud doesn't hear of it", async () => {
  const onSaveCloudHistory = vi.fn().mockRejectedValue(new Error("Sin conexión a internet."));
  const { count, actions, store, shell, getRow, told } = openCount({ onSaveCloudHistory });
  const { sessionId } = store.getState().session;
  count("rice", "9");
  actions.resolve(getRow("rice"), { resolution: "adjust" });
  // The rice lacks one unit and is to be adjusted without a note, so closeVerification throws
  // before any correction and the count stays open.
  await actions.close();
  expect(told).toHaveBeenLastCalledWith(texts.missingResolutionNote, "error");

  actions.resolve(getRow("rice"), { note: "Rotura" });
  // The second call finds isClosing set and returns at once, so the stock is adjusted a single
  // time.
  await Promise.all([actions.close(), actions.close()]);
  expect(shell.onAdjustStock).toHaveBeenCalledTimes(1);
  // The device kept the count, so that is confirmed first, with the 12 of KEPT_HISTORIES. The
  // failed sharing follows as an error of its own.
  expect(told.mock.calls.slice(-2)).toEqual([
    [texts.historySavedNotice(12), undefined],
    [texts.syncHistoryError, "error"],
  ]);
  expect(store.getState()).toMatchObject({ isClosing: false, view: "list", openItemId: "" });
  expect(loadVerificationSession("s1", null)).toMatchObject({ items: {} });
  expect(loadVerificationSession("s1", null).sessionId).not.toBe(sessionId);
  expect(loadVerificationHistories("s1")).toMatchObject([{ items: [{ productId: "rice", resolution: "adjust" }] }]);

  onSaveCloudHistory.mockImplementation(async (history) => ({ ...history, cloudSavedAt: "now" }));
  // Opens the count again over the same localStorage. The cloud's list is empty here, so
  // cloudSavedAt can only come from sending the kept count once more.
  openCount({ onSaveCloudHistory }).actions.loadHistories();
  await vi.waitFor(() => expect(loadVerificationHistories("s1")).toMatchObject([{ cloudSavedAt: "now" }]));
});

test("what is counted while the cloud takes a closed count belongs to the next one", async () => {
  let loseConnection = () => {};
  const onSaveCloudHistory = () =>
    new Promise<InventoryVerificationHistory>((_, reject) => {
      // Leaves the cloud's answer open until the test calls loseConnection.
      loseConnection = () => reject(new Error("Sin conexión a internet."));
    });
  const { count, actions, getRow } = openCount({ onSaveCloudHistory });
  count("rice", "10");
  const closing = actions.close();
  // The rice turns pending once the new session has begun, while close still waits for the cloud.
  // Counting the shirt earlier would add it to the old session.
  await vi.waitFor(() => expect(getRow("rice").status).toBe("pending"));
  count("shirt", "2");
  loseConnection();
  await closing;
  expect(Object.keys(loadVerificationSession("s1", null).items)).toEqual(["shirt"]);
});

test("a recount that matches drops what was decided before", () => {
  const { count, actions, store, getRow } = openCount();
  count("rice", "9");
  actions.resolve(getRow("rice"), { resolution: "adjust", note: "Rotura" });
  // Ten matches the stock, so the decision goes. Should the item differ again later, somebody has
  // to decide anew.
  count("rice", "10");
  expect(store.getState().resolutions.size).toBe(0);
});

test("a step back closes the innermost thing, and then the screen", () => {
  const { actions, store } = openCount();
  actions.search("arroz");
  actions.openItem("rice");
  actions.openView("history");
  actions.openHistory("count-1");
  actions.askToRestart(true);
  // Five things are open, so five steps are taken, in the reverse order of opening. The sixth
  // returns false, which leaves the closing to the screen.
  const steps = Array.from({ length: 6 }, () => {
    const isTaken = actions.stepBack();
    const { isRestartAsked, openHistoryId, view, openItemId, session } = store.getState();
    return [isTaken, isRestartAsked, openHistoryId, view, openItemId, session.filters.searchTerm];
  });
  expect(steps).toEqual([
    [true, false, "count-1", "history", "rice", "arroz"],
    [true, false, "", "history", "rice", "arroz"],
    [true, false, "", "list", "rice", "arroz"],
    [true, false, "", "list", "", "arroz"],
    [true, false, "", "list", "", ""],
    [false, false, "", "list", "", ""],
  ]);
});

test("what is searched for is written down when somebody pauses or leaves", () => {
  vi.useFakeTimers();
  // The spy counts the writes but still lets them through, which the last check relies on.
  const write = vi.spyOn(Storage.prototype, "setItem");
  const { actions, stop } = openCount();
  for (const term of ["a", "ar", "arr"]) actions.search(term);
  expect(write).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(write).toHaveBeenCalledTimes(1);
  actions.search("arroz");
  // No timer runs after the last search, so stop itself has to write the waiting term.
  stop();
  expect(loadVerificationSession("s1", null).filters.searchTerm).toBe("arroz");
  vi.useRealTimers();
  write.mockRestore();
});

test("only administrators delete a closed count, once they have confirmed it and the cloud agrees", async () => {
  const onDeleteCloudHistory = vi.fn().mockRejectedValueOnce(new Error("offline")).mockResolvedValue(undefined);
  const { count, actions, shell, store, told } = openCount({ onDeleteCloudHistory });
  count("rice", "10");
  await actions.close();
  const [history] = store.getState().histories;
  shell.isMatrixAdmin = false;
  actions.askToDeleteHistory(history?.id ?? "");
  expect(told).toHaveBeenLastCalledWith(texts.matrixDeleteError, "error");
  shell.isMatrixAdmin = true;
  actions.askToDeleteHistory(history?.id ?? "");
  const [[question]] = vi.mocked(shell.setConfirmDialog).mock.calls as [[{ action: () => Promise<void> }]];
  // The cloud refuses the first time. The action doesn't reject and the device keeps its copy, so
  // the same question can be confirmed again.
  await question.action();
  expect(loadVerificationHistories("s1")).toHaveLength(1);
  await question.action();
  expect(loadVerificationHistories("s1")).toEqual([]);
  expect(told).toHaveBeenLastCalledWith(texts.historyDeletedNotice, undefined);
});
