/*
 * Runs the receipt functions of the import editor against a local database in memory, with a test
 * shell in place of the app around the editor. openEditor stores one import and one product, opens
 * the import in a panel and returns press, which performs an action, agrees to its confirmation
 * and hands back the message shown. The tests then compare messages, panel state, stored stock and
 * queued outbox operations. The database is shared by the whole file, so each test opens an import
 * under its own id, and outbox checks compare with what was already waiting.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../../local-first/localDatabase";
import { listOutboxOperations } from "../../../local-first/outbox";
import { markRestored } from "../../../local-first/recordStamps";
import { createTestImportsShell } from "../../testing/importsShell";
import type { ImportPanel } from "../editor/importPanel";
import { closeImportEditor, openImportEditor } from "../editor/openEditor";
import { createImportPanel, readImportHistory, showImports } from "../editor/panelState";
import { saveImportFromEditor } from "../editor/saveImport";
import { createImportActions } from "../importActions";
import { listImports } from "../importStore";
import { listPendingItems } from "./enteredGoods";
import { keepCount } from "./keptCount";
import { createImportProductsNow, offerImportInventoryEntry, queueImportProductsForSetup } from "./offerActions";
import { createReceiptStockActions } from "./receiptStock";
import {
  editReceiptLine,
  enterImportReceiptIntoInventory,
  openReceipt,
  registerImportReceipt,
  reverseImportReceiptEntry,
  startNextReceipt,
} from "./receptionActions";

// A bare EventTarget accepts listeners and dispatches events, which is all it offers: there is no
// DOM behind these two globals.
vi.stubGlobal("window", new EventTarget());
vi.stubGlobal("document", new EventTarget());

/**
 * The stock of 6 is the base of the sums below: ten lamps of which two are broken add 8 and give
 * 14.
 */
const lamp: InventoryProduct = { id: "lamp", storeId: "store", name: "Lámpara", stock: 6, cost: 7_000 };
/**
 * Gives undefined when the product isn't stored, which is how a test can tell that nothing was
 * created.
 */
const readStock = async (id: string) => (await getLocalDbRecord<InventoryProduct>("inventory", id))?.stock;

/** Opens an import of ten lamps and five fans in the editor. Every question to the person is answered with yes. */
async function openEditor(id: string) {
  // The cloud counts as out of reach and sending is a mock, so changes stay in the local database
  // and its outbox.
  const outside = { beginLocalChange: () => ({ storeId: "store", author: {}, show: vi.fn() }), sendNow: vi.fn() };
  const actions = createImportActions({ ...outside, canReachCloud: () => false, readCloudImports: async () => [] });
  const importRecord = await actions.saveImport({
    id,
    name: "Mayo",
    status: "in_transit",
    exchangeRate: { effectiveRate: 4_000, manualOverride: true },
    items: [
      { id: "blue", name: "Azul", quantity: 10, unitPriceUsd: 2 },
      { id: "fan", name: "Ventilador", quantity: 5, unitPriceUsd: 5, supplierSku: "V-5" },
    ],
  });
  // Puts the stored lamps back to 6, whatever an earlier test left in the shared database. The
  // same product goes into activeInventory below, but that list is a separate copy: it doesn't
  // follow the database, so tests that need the new stock there assign it themselves.
  await putLocalDbRecord("inventory", lamp);
  const testShell = createTestImportsShell();
  const shell = {
    ...testShell,
    ...actions,
    ...createReceiptStockActions({ ...outside, ...actions }),
    activeInventory: [lamp],
  };
  // Holds what the confirmed action returned. The functions under test return as soon as the
  // dialog is requested, so this promise is the only handle on the work that follows.
  let answer: unknown;
  shell.setConfirmDialog.mockImplementation(({ action }) => {
    answer = action?.();
  });
  // The panel gets the shell through a function, so a test can later replace activeInventory or
  // canEditInventory on the same object and the panel sees the new value.
  const panel = createImportPanel(() => shell);
  panel.store.setState({ imports: [importRecord] });
  await openImportEditor(panel, importRecord);

  /** Returns the message that the person reads after the action. */
  const press = async (act: (pressed: ImportPanel) => unknown) => {
    // Without this, an action that shows no message would return the message of the action before
    // it.
    shell.showNotification.mockClear();
    await act(panel);
    // The first await covers actions that work directly, this one those that wait for a
    // confirmation. If no dialog opened, it is an earlier answer that has already settled, or
    // undefined.
    await answer;
    return shell.showNotification.mock.lastCall?.[0];
  };
  return { panel, shell, press, getState: panel.store.getState };
}

/**
 * Of the 10 blue lamps expected, 2 are broken, so 8 units go to the linked product. The quantity
 * is text because a form field delivers it that way.
 */
const linkLamps = (panel: ImportPanel) =>
  editReceiptLine(panel, "blue", { action: "link_existing", linkedInventoryProductId: "lamp", damagedQuantity: "2" });

// Walks through the refusals in the order in which a person meets them, on one receipt that moves
// from unregistered to applied.
test("each step says what is missing before it", async () => {
  const { panel, press, shell } = await openEditor("steps");
  const enter = () => press(enterImportReceiptIntoInventory);
  expect(await press(reverseImportReceiptEntry)).toBe("Solo se puede reversar una recepción aplicada.");
  expect(await enter()).toBe("Primero registra la recepción. Ese es el primer paso de seguridad.");
  expect(await press(registerImportReceipt)).toMatch(/^Recepción registrada\./);
  // A freshly registered receipt has no line that is linked or creates a product, so its plan
  // would move nothing.
  expect(await enter()).toBe("No hay stock listo para ingresar. Usa vincular producto o crear producto nuevo.");
  // Linking without naming a product blocks the whole plan, and the message names the line by its
  // item.
  editReceiptLine(panel, "blue", { action: "link_existing" });
  expect(await enter()).toBe("No se puede ingresar: elige el producto del inventario que recibe «Azul».");
  // The line is corrected after registration and entered without registering again: the entry
  // takes the lines from the panel's state, and the receipt already has its id.
  linkLamps(panel);
  expect(await enter()).toBe("Inventario actualizado desde la importación.");
  expect(shell.setConfirmDialog.mock.lastCall?.[0].msg).toMatch(/regístralo en Finanzas como retiro de capital\.$/);
  expect(await enter()).toBe("Esta recepción ya fue ingresada a inventario. No se duplica stock.");
  // Replaces the applied receipt with an empty one, because registering checks for lines before it
  // asks anything.
  panel.store.setState({ receipt: { items: [] } });
  expect(await press(registerImportReceipt)).toBe("Agrega productos antes de registrar recepción.");
});

test("what was counted is saved with the import, and nobody closes it away unasked", async () => {
  const { panel, shell, press, getState } = await openEditor("counted");
  editReceiptLine(panel, "blue", { receivedQuantity: "7" });
  // A copy of the import with another name and a date far ahead stands for a newer version from
  // elsewhere. Showing it must not wipe out the 7 that was typed but not saved.
  const renamed = getState().imports?.map((known) => ({
    ...known,
    name: "Junio",
    updatedAt: "2100-01-01T00:00:00.000Z",
  }));
  showImports(panel, renamed ?? []);
  // Replaces the automatic yes for one call only. The question stays unanswered, so the editor has
  // to remain open.
  shell.setConfirmDialog.mockImplementationOnce(() => {});
  closeImportEditor(panel);
  expect(shell.setConfirmDialog).toHaveBeenCalledOnce();
  expect(getState().isEditorOpen).toBe(true);

  // Saving the import also registers the typed count. Reopened from the saved record, the receipt
  // has a status and the text "7" has become the number 7.
  await press(saveImportFromEditor);
  const [saved] = getState().imports ?? [];
  if (saved) await openImportEditor(panel, saved);
  expect(getState().receipt).toMatchObject({ status: "local_pending_inventory", items: [{ receivedQuantity: 7 }, {}] });
  closeImportEditor(panel);
  // Still one call in total: the second closing had nothing unsaved to ask about.
  expect(shell.setConfirmDialog).toHaveBeenCalledOnce();
});

// The count is kept apart from the receipt until registration. Reopening must restore it, but only
// for goods that haven't come in by another way.
test("a count outlives the page, without what another device enters meanwhile, until it is registered", async () => {
  const { panel, shell, press } = await openEditor("reloaded");
  const leavePage = keepCount(panel);
  editReceiptLine(panel, "blue", { expectedQuantity: "8", receivedQuantity: "7" });
  editReceiptLine(panel, "fan", { receivedQuantity: "4" });
  leavePage();
  // Builds a new panel each time, so whatever it shows comes from storage and not from the state
  // of the first panel.
  const openAgain = async () => {
    const opened = createImportPanel(() => shell);
    const [saved] = (await listImports("store")).filter(({ id }) => id === "reloaded");
    if (saved) await openImportEditor(opened, saved);
    return opened;
  };
  // Says that all 5 fans came in through a receipt this panel doesn't know. The mark sits on a
  // product in the inventory, not on the import.
  const importSource = { importId: "reloaded", importItemId: "fan", receiptId: "elsewhere", quantity: 5 };
  shell.activeInventory = [{ ...lamp, importSources: [importSource] }];
  const counted = await openAgain();
  // The lamps keep the typed 7 of 8, while the 4 fans counted here drop to 0, since entering them
  // would add them a second time.
  const items = [
    { expectedQuantity: "8", receivedQuantity: "7" },
    { itemId: "fan", receivedQuantity: 0 },
  ];
  // A kept count reopens the editor at the step where it was being typed. After registration the
  // count is forgotten, so the next opening starts at the summary and shows the stored receipt.
  expect(counted.store.getState()).toMatchObject({ step: "status", receipt: { items } });
  // press passes on the first panel, so the closure is needed to act on the reopened one.
  await press(() => registerImportReceipt(counted));
  expect((await openAgain()).store.getState()).toMatchObject({
    step: "summary",
    receipt: { status: "local_pending_inventory" },
  });
});

test("what comes in changes the import's status, and what was typed besides outlives a reversal", async () => {
  const { panel, press, getState } = await openEditor("may");
  linkLamps(panel);
  // No fan arrived, so 5 are still missing and the import can only become partially received.
  editReceiptLine(panel, "fan", { receivedQuantity: "0" });
  await press(registerImportReceipt);
  await press(enterImportReceiptIntoInventory);
  // 6 in stock plus 10 received minus 2 broken.
  expect(await readStock("lamp")).toBe(14);
  expect(getState()).toMatchObject({
    draft: { status: "partially_received", inventoryTransfer: { status: "applied", importedItemIds: ["blue"] } },
    receipts: [{ status: "inventory_applied" }],
  });
  const labels = getState().activity.map(({ label }) => label);
  expect(labels).toContain("Estado cambiado a Recibida parcial");

  // Typed in the editor and not saved. The reversal changes the same import, so this shows that it
  // replaces the inventory entries and leaves the note alone.
  panel.store.setState(({ draft }) => ({ draft: { ...draft, notes: "Falta la factura" } }));
  expect(await press(reverseImportReceiptEntry)).toBe("Ingreso a inventario reversado.");
  // The 8 units that the receipt added are taken off again: 14 - 8 = 6.
  expect(await readStock("lamp")).toBe(6);
  const draft = { notes: "Falta la factura", inventoryTransfer: { status: "pending", importedItemIds: [] } };
  expect(getState()).toMatchObject({ draft, receipt: { status: "inventory_reversed" } });
  startNextReceipt(panel);
  // With the entry reversed nothing counts as arrived, so the full 10 and 5 are expected again,
  // the two broken lamps included.
  expect(getState().receipt.items).toMatchObject([{ expectedQuantity: 10 }, { expectedQuantity: 5 }]);
});

test("goods for a product that came back from a backup follow it to the cloud", async () => {
  const { panel, press } = await openEditor("restored");
  // Overwrites the stored lamps with a copy marked as restored, before any goods are entered.
  await putLocalDbRecord("inventory", markRestored(lamp));
  // Remembers the operations already queued, since earlier tests left theirs in the same outbox.
  const waiting = (await listOutboxOperations()).map(({ clientMutationId }) => clientMutationId);
  linkLamps(panel);
  await press(registerImportReceipt);
  expect(await press(enterImportReceiptIntoInventory)).toBe("Inventario actualizado desde la importación.");
  const sent = (await listOutboxOperations()).filter(({ clientMutationId }) => !waiting.includes(clientMutationId));
  const ofLamp = sent.filter(({ entityId }) => entityId === "lamp");
  const [creation] = ofLamp.filter(({ payload }) => payload.mode === "create");
  // The creation carries the stock from before the entry, 6, and the units follow as an operation
  // of their own.
  expect(creation?.payload).toMatchObject({ isRestored: true, product: { stock: 6 } });
  // The entry depends on the creation, so the product exists in the cloud before its stock goes to
  // 14. The comparison with a list of one also proves that the units are queued once.
  const units = { dependencies: [creation?.clientMutationId], payload: { mode: "apply", product: { stock: 14 } } };
  expect(ofLamp.filter(({ payload }) => payload.mode === "apply")).toMatchObject([units]);
  // The product no longer counts as restored, so a later deletion on another device is respected.
  expect((await getLocalDbRecord<InventoryProduct>("inventory", "lamp"))?.localFirst).not.toHaveProperty("restored");
});

test("the other half of the goods comes in a week later, to where the first half lies, without what came broken", async () => {
  const { panel, shell, press, getState } = await openEditor("halves");
  // The id of a created product is built from the import and the item, so it is known before the
  // product exists.
  const fanId = "import-product-halves-fan";
  // Does one whole delivery: change the fan line, register, enter. It returns the import's status
  // afterwards.
  const receive = async (change: Parameters<typeof editReceiptLine>[2]) => {
    editReceiptLine(panel, "fan", change);
    await press(registerImportReceipt);
    expect(await press(enterImportReceiptIntoInventory)).toBe("Inventario actualizado desde la importación.");
    const products = await Promise.all(
      ["lamp", fanId].map((id) => getLocalDbRecord<InventoryProduct>("inventory", id)),
    );
    // Brings the shell's inventory up to date with the database, so the next receipt finds the
    // product that this one created.
    shell.activeInventory = products.filter((product) => product !== null);
    return getState().draft.status;
  };
  linkLamps(panel);
  // Of 5 fans 3 arrive and 1 of them is broken: 2 enter the stock and 2 are still to come. The
  // broken one has arrived and isn't awaited again.
  const firstHalf = { action: "create_product", receivedQuantity: "3", damagedQuantity: "1" };
  expect(await receive(firstHalf)).toBe("partially_received");
  expect(await press(offerImportInventoryEntry)).toBe("Lo que llegó ya está en el inventario. Por llegar: 2 und.");

  const [saved] = (await listImports("store")).filter(({ id }) => id === "halves");
  if (saved) await openImportEditor(panel, saved);
  startNextReceipt(panel);
  // All 10 lamps are accounted for, 8 in stock and 2 broken. The fan line is already linked to the
  // product of the first half but does nothing until the person chooses an action.
  expect(getState().receipt.items).toMatchObject([
    { itemId: "blue", expectedQuantity: 0 },
    { expectedQuantity: 2, receivedQuantity: 0, action: "ignore_now", linkedInventoryProductId: fanId },
  ]);
  // The last 2 fans close the gap, so the status moves on from partially received, and the stock
  // becomes 2 + 2 = 4.
  expect(await receive({ action: "link_existing", receivedQuantity: "2" })).toBe("received");
  expect(await press(offerImportInventoryEntry)).toMatch(/^Todos los productos/);
  expect(await readStock(fanId)).toBe(4);
  expect(await press(reverseImportReceiptEntry)).toBe("Ingreso a inventario reversado.");
  // Only the receipt on screen is reversed. The 2 fans of the first one stay, which is why the fan
  // remains among the imported items.
  expect(await readStock(fanId)).toBe(2);
  expect(getState().draft.inventoryTransfer?.importedItemIds).toEqual(["blue", "fan"]);
});

test("broken units that only their receipt tells of aren't expected again either", async () => {
  const { panel, shell, press, getState } = await openEditor("older");
  linkLamps(panel);
  editReceiptLine(panel, "fan", { receivedQuantity: "0" });
  await press(registerImportReceipt);
  await press(enterImportReceiptIntoInventory);
  const entered = await getLocalDbRecord<InventoryProduct>("inventory", "lamp");
  // The next receipt is worked out from the shell's inventory as well, so it needs the lamps with
  // their new stock.
  shell.activeInventory = entered ? [entered] : [];
  const [saved] = (await listImports("store")).filter(({ id }) => id === "older");
  if (!saved?.inventoryTransfer) return expect.fail("nothing came in");
  // Empties the list of broken units in the import's transfer, so the receipt is the only place
  // left that mentions the 2 lamps. 10 - 8 - 2 must still give 0 expected.
  await openImportEditor(panel, { ...saved, inventoryTransfer: { ...saved.inventoryTransfer, damagedUnits: [] } });
  startNextReceipt(panel);
  expect(getState().receipt.items).toMatchObject([{ expectedQuantity: 0 }, { expectedQuantity: 5 }]);
});

test("goods that another device enters meanwhile don't come in again", async () => {
  const { panel, press, getState } = await openEditor("june");
  linkLamps(panel);
  await press(registerImportReceipt);
  const [counted] = getState().receipts;
  const [stored] = (await listImports("store")).filter(({ id }) => id === "june");
  if (!stored || !counted) return expect.fail("nothing was kept");
  // Dated far ahead so that it counts as newer than the record in the editor. The object has just
  // the fields needed here, hence the cast below.
  const inventoryTransfer = { importedItemIds: ["blue"], updatedAt: "2999-01-01T00:00:00.000Z" };
  showImports(panel, [{ ...stored, inventoryTransfer } as typeof stored]);
  // The lamps were registered as 10 but not entered here. Once the transfer lists them, their line
  // drops to 0 and does nothing, while the 5 fans stay as counted.
  const leftOut = { itemId: "blue", receivedQuantity: 0, action: "ignore_now" };
  expect(getState().receipt.items).toMatchObject([leftOut, { itemId: "fan", receivedQuantity: 5 }]);
  // The stored receipt still says 10 lamps, so opening it from the history has to apply the same
  // correction.
  openReceipt(panel, counted);
  expect(getState().receipt.items).toMatchObject([leftOut, {}]);
});

test("goods that only the inventory tells of don't come in again", async () => {
  const { panel, shell, press, getState } = await openEditor("stale");
  await press(registerImportReceipt);
  // The saved import knows nothing of this entry. The only trace is the source noted on an
  // inventory product.
  const importSource = { importId: "stale", importItemId: "fan", receiptId: "elsewhere", quantity: 5 };
  shell.activeInventory = [{ ...lamp, importSources: [importSource] }];
  const [saved] = (await listImports("store")).filter(({ id }) => id === "stale");
  if (saved) await openImportEditor(panel, saved);
  expect(getState().receipt.items).toMatchObject([{ receivedQuantity: 10 }, { itemId: "fan", receivedQuantity: 0 }]);
  // Products are offered only for an import that has arrived, and this one is still in transit.
  panel.store.setState(({ draft }) => ({ draft: { ...draft, status: "received" } }));
  await press(offerImportInventoryEntry);
  // One product and not two: the fans are already in, so only the lamps are left to create.
  expect(await press(createImportProductsNow)).toMatch(/^1 producto/);
});

test("who may not edit the inventory creates no products, and adds units to those that there are", async () => {
  const { panel, shell, press, getState } = await openEditor("helper");
  // Withdraws the permission after the import is open. Creating products is refused from both ways
  // in, the receipt and the offer.
  shell.canEditInventory = false;
  editReceiptLine(panel, "fan", { action: "create_product" });
  await press(registerImportReceipt);
  expect(await press(enterImportReceiptIntoInventory)).toMatch(/^Crear productos requiere el permiso/);
  expect(await press(offerImportInventoryEntry)).toMatch(/^Crear productos requiere el permiso/);
  expect(getState().offer).toBeNull();
  // With no product left to create, the same person may enter the 8 lamps into an existing one.
  editReceiptLine(panel, "fan", { action: "ignore_now" });
  linkLamps(panel);
  expect(await press(enterImportReceiptIntoInventory)).toBe("Inventario actualizado desde la importación.");
});

test("an import that arrives offers its products, which are created once", async () => {
  const { panel, press, getState } = await openEditor("july");
  expect(await press(offerImportInventoryEntry)).toMatch(/^Marca la importación como recibida/);
  panel.store.setState(({ draft }) => ({ draft: { ...draft, status: "received" } }));
  // Saving an import as received brings up the offer without a further press.
  await press(saveImportFromEditor);
  expect(getState().offer?.importRecord.id).toBe("july");
  expect(await press(createImportProductsNow)).toBe(
    "2 producto(s) creados en inventario. Puedes configurarlos después.",
  );
  expect(getState().offer).toBeNull();
  expect(await readStock("import-product-july-fan")).toBe(5);
  expect(await press(offerImportInventoryEntry)).toBe(
    "Todos los productos de esta importación ya fueron ingresados al inventario.",
  );
  // The import still counts as received, but everything is in, so saving it again offers nothing.
  await press(saveImportFromEditor);
  expect(getState().offer).toBeNull();
});

test("nothing comes in with an import that the device doesn't know yet", async () => {
  const { panel, press, getState } = await openEditor("known");
  // Gives the draft an id under which nothing was saved. The offer still opens from the draft; the
  // creation is what gets refused.
  panel.store.setState(({ draft }) => ({ draft: { ...draft, id: "unsaved", status: "received" } }));
  await press(offerImportInventoryEntry);
  const waiting = await listOutboxOperations();
  const advice = "No se pudieron crear los productos: guarda la importación primero.";
  expect(await press(createImportProductsNow)).toBe(advice);
  expect(await readStock("import-product-unsaved-fan")).toBeUndefined();
  // Neither a product nor a queued operation is left behind, and the offer stays open so that it
  // can be tried again after saving.
  expect(await listOutboxOperations()).toEqual(waiting);
  expect(getState()).toMatchObject({ busy: "", offer: { importRecord: { id: "unsaved" } } });
});

test("products that are completed by hand wait in the import until each is done", async () => {
  const { panel, shell, press, getState } = await openEditor("august");
  // A closed import can be offered too, not just a received one.
  panel.store.setState(({ draft }) => ({ draft: { ...draft, status: "closed" } }));
  await press(offerImportInventoryEntry);
  // Fails the first handover only. The offer must survive it, because the second press starts from
  // the same offer.
  shell.onConfigureInventoryProducts.mockRejectedValueOnce(new Error("No hay productos para configurar."));
  const failure = "No se pudo iniciar la configuración: No hay productos para configurar.";
  expect(await press(queueImportProductsForSetup)).toBe(failure);
  expect(getState().offer).not.toBeNull();

  await press(queueImportProductsForSetup);
  const [handedOver] = shell.onConfigureInventoryProducts.mock.lastCall ?? [];
  // The lamp costs 2 dollars at a rate of 4,000, hence 8,000. The fan takes its barcode from the
  // supplier's code, and each draft knows its place in the queue.
  expect(handedOver).toMatchObject({
    importRecord: { inventoryTransfer: { status: "queued", mode: "configure_now", pendingItemIds: ["blue", "fan"] } },
    receipt: { status: "inventory_configuration_pending", inventoryConfiguration: { status: "queued" } },
    productDrafts: [
      { name: "Azul", stock: 10, cost: 8_000, __importReceiptContext: { queueIndex: 0, queueSize: 2 } },
      { name: "Ventilador", barcode: "V-5", inventoryItemType: "product" },
    ],
  });
  expect(getState().offer).toBeNull();
  // While products of the receipt are being completed elsewhere, entering it here could count them
  // twice.
  expect(await press(enterImportReceiptIntoInventory)).toMatch(/se están completando en el inventario/);

  const { receipt } = getState();
  const done = { storeId: "store", importId: "august", receiptId: String(receipt.id) };
  // Reports the lamps as done with 8 units and the fan as skipped. A skipped item has left the
  // queue but not entered the stock, so it stays pending in the import.
  await shell.recordImportProduct({
    ...done,
    importItemId: "blue",
    inventoryProductId: "lamp",
    stockToEnter: 8,
  });
  await shell.recordImportProduct({ ...done, importItemId: "fan", outcome: "skipped" });
  // The two reports went through the shell and not the panel, so the panel has to read the stored
  // result first.
  await readImportHistory(panel);
  expect(listPendingItems(getState().draft, getState().receipts)).toMatchObject([{ id: "fan" }]);
  const [configured] = getState().receipts;
  if (configured) openReceipt(panel, configured);
  // Sets the stock by hand so that the reversal has a clear result: 13 - 8 = 5, using the 8
  // reported above and not the 10 ordered.
  await putLocalDbRecord("inventory", { ...lamp, stock: 13 });
  expect(await press(reverseImportReceiptEntry)).toBe("Ingreso a inventario reversado.");
  expect(await readStock("lamp")).toBe(5);
  await press(enterImportReceiptIntoInventory);
  // A reversed receipt may be entered again, and this time its full 10 lamps come in: 5 + 10 = 15.
  expect(await readStock("lamp")).toBe(15);
});
