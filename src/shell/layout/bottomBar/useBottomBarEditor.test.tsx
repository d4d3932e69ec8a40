/*
 * Runs the editor hook in a small component and follows its draft through editing, saving,
 * failure, leaving and a change of store. The component draws nothing; it hands the hook's latest
 * result to a shared variable, which the helpers read after each act. Saving is a mock passed as
 * the second argument, so each test decides when and how a save ends.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../../core/preferences/QuorviLanguageProvider";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { useNotices } from "../../services/notices";
import { getAccessFlags } from "../../settings/accessFlags";
import { type BottomBar, useBottomBarEditor } from "./useBottomBarEditor";

const render = prepareTestPage();
const saveItems = vi.fn<(storeId: string, ids: readonly string[]) => Promise<void>>();
const pending = { orders: 0, customOrders: 0, dueCredits: 0, adminRequests: 0, buyersInbox: 0, lowStockProducts: 0 };
/**
 * Replaced on every render, so tests must read it afresh after an act; a copy kept from before
 * would still work with the old list.
 */
let bar: BottomBar;

beforeEach(() => {
  // Removes the recorded calls and also the behaviour set by a test, such as a rejection. With
  // none set, the mock returns undefined, which the hook awaits as a successful save.
  saveItems.mockReset();
  useNotices.setState({ notification: null });
});

function Bar({ storeId, isMatrixAdmin }: { storeId: string; isMatrixAdmin: boolean }) {
  // The stored bar is "pos orders", the starting point of every draft below; the two switches make
  // enough pages available to go past six.
  const store = { id: storeId, mobileNavItems: ["pos", "orders"], internalChatEnabled: true, catalogEnabled: true };
  const flags = getAccessFlags({ store, profile: null, isMatrixAdmin, hasInventoryRows: true, isOnline: true });
  bar = useBottomBarEditor({ flags, store, profile: null, pending, translate: (text) => text }, saveItems);
  return null;
}

function show({ storeId = "s1", isMatrixAdmin = true } = {}): void {
  render(
    <QuorviLanguageProvider>
      <Bar storeId={storeId} isMatrixAdmin={isMatrixAdmin} />
    </QuorviLanguageProvider>,
  );
}

const shown = () => bar.items.map(({ id }) => id).join(" ");
const notice = () => useNotices.getState().notification?.msg;
const toggle = (...ids: Parameters<BottomBar["toggleQuickNavItem"]>[0][]) => {
  // Each toggle gets its own act, because it works from the list of the last render. Within a
  // single act they would all start from the same list, and only the last change would remain.
  for (const id of ids) act(() => bar.toggleQuickNavItem(id));
};

function startEditing(): void {
  show();
  act(() => bar.openQuickNavEditor());
}

test("pages are added, removed and moved, and the bar keeps between one and six", async () => {
  startEditing();
  // Removing "orders" leaves one page, so removing "pos" is refused.
  toggle("orders", "pos");
  expect([shown(), notice()]).toEqual(["pos", "Conserva al menos un acceso en la barra inferior."]);
  // The first five bring the bar to six pages, and "suppliers", as the seventh, is refused.
  toggle("support", "inventory", "finances", "internalChat", "catalog", "suppliers");
  expect([shown(), notice()]).toEqual([
    "pos support inventory finances internalChat catalog",
    "La barra permite maximo 6 accesos.",
  ]);
  // "pos" moves from the front to the place of "inventory", and the two pages before that move up
  // by one.
  act(() => bar.moveItem("pos", "inventory"));
  await act(() => bar.saveQuickNavItems());
  const saved = ["support", "inventory", "pos", "finances", "internalChat", "catalog"];
  expect(saveItems.mock.calls).toEqual([["s1", saved]]);
  expect([bar.isEditing, notice()]).toEqual([false, "Accesos de la barra actualizados"]);
});

test("after a save that failed the changes are still there, ready for another try", async () => {
  saveItems.mockRejectedValue(new Error("offline"));
  startEditing();
  toggle("support");
  await act(() => bar.saveQuickNavItems());
  expect(bar).toMatchObject({ isEditing: true, isSaving: false });
  expect([shown(), notice()]).toEqual(["pos orders support", "No se pudo guardar la barra inferior"]);
});

test("nobody has to wait for a slow save, and its answer leaves a later edit alone", async () => {
  let answer = () => {};
  // The save stays open until the test calls answer, which leaves time to act while it is running.
  saveItems.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  startEditing();
  act(() => void bar.saveQuickNavItems());
  expect(bar.isSaving).toBe(true);
  // Escape drops the draft although the save hasn't ended, so neither editing nor saving is
  // reported any longer.
  act(() => void window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })));
  expect(bar).toMatchObject({ isEditing: false, isSaving: false });
  act(() => bar.openQuickNavEditor());
  toggle("support");
  // The answer belongs to the first draft; the second one, with "support" added, must stay open
  // and unchanged.
  await act(async () => answer());
  expect([bar.isEditing, shown()]).toEqual([true, "pos orders support"]);
});

test("what was begun in one store is never saved in another", () => {
  startEditing();
  toggle("support");
  // The draft was begun for "s1" and doesn't match "s2", so the stored pages are shown without
  // "support".
  show({ storeId: "s2" });
  expect([bar.isEditing, shown()]).toEqual([false, "pos orders"]);
});

test("only an administrator changes the bar", () => {
  show({ isMatrixAdmin: false });
  act(() => bar.openQuickNavEditor());
  expect([bar.isEditing, notice()]).toEqual([false, "No tienes permiso para editar la barra inferior."]);
});
