/*
 * Runs the whole panel against a made-up client and checks what the person reads, is told and is
 * asked. openPanel builds the client from the answers of a test, renders the panel and waits for
 * the first status. Notices and questions are collected in arrays and not shown, so a test can
 * also carry out the action of a question itself. Most tests then click a button, let the promises
 * settle and compare the page with those arrays.
 */
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { MercadoLibreClient } from "../../core/backend/mercadoLibreClient";
import * as connectedServices from "../../core/settings/connectedServices";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import MercadoLibreChannelPanel from "./MercadoLibreChannelPanel";

const show = prepareTestPage();
const readPage = () => document.body.textContent ?? "";
/**
 * An empty asynchronous act lets resolved promises and the renders that follow them finish.
 * Without it the page would still show the state from before the answer.
 */
const settle = () => act(async () => {});
const place = { ownerUid: "ana", storeId: "s1" };

/**
 * Has no stockSyncStatus, so its row falls back to "Pendiente", and its null count reads "Sin
 * confirmar".
 */
const LINK = {
  id: "pan",
  productId: "pan",
  itemId: "MCO1",
  permalink: "https://articulo.example/MCO1",
  desiredStockQuantity: 1_200,
  observedStockQuantity: null,
  fullStockQuantity: 0,
  sellerManagedStockQuantity: null,
};
/**
 * Its product is hidden from the marketplace in the inventory that openPanel passes. The row
 * therefore shows the item number twice, once in place of the name.
 */
const GONE = {
  ...LINK,
  id: "sal",
  productId: "sal",
  itemId: "MCO2",
  fullStockQuantity: 3,
  stockSyncStatus: "divergent",
};

/**
 * The given fields replace those of a connected account, so a test names just what differs.
 */
function describeStatus(connection: object = {}) {
  return {
    ok: true,
    connection: { status: "connected", sellerNickname: "ANA_VENDE", stockWarehouses: [], ...connection },
    publications: [LINK, GONE],
    issues: [{ id: "1", message: "Faltan 2 unidades de Sal." }],
  };
}

/**
 * Renders the panel with these answers from the marketplace. Returns the notices and questions that the person has
 * seen.
 */
async function openPanel(answers: Partial<Record<keyof MercadoLibreClient, unknown>>, canManage = true) {
  const told: string[] = [];
  const asked: ConfirmRequest[] = [];
  // A function is used as it is, so a test can keep its own mock and change the answer later. Any
  // other value is wrapped in a mock that resolves to it.
  const answer = (value: unknown) => (typeof value === "function" ? value : vi.fn(async () => value));
  // The answers are spread last, so a test can replace the default status. Methods that aren't
  // listed don't exist on the client, and calling one would fail.
  const methods = Object.entries({ getStatus: describeStatus(), ...answers }).map(([name, value]) => [
    name,
    answer(value),
  ]);
  const client = Object.fromEntries(methods);
  show(
    <MercadoLibreChannelPanel
      {...place}
      client={client}
      inventory={[
        { id: "pan", name: "Pan", storeId: "s1" },
        { id: "sal", name: "Sal", storeId: "s1", hiddenCatalogChannels: ["mercadolibre"] },
      ]}
      canManage={canManage}
      showNotification={(message, type) => told.push(`${type}: ${message}`)}
      setConfirmDialog={(request) => asked.push(request)}
    />,
  );
  await settle();
  // The arrays are returned while still in use, so notices and questions that come later appear in
  // them too.
  return { client, told, asked };
}

// Three incomplete statuses: an unknown connection state, an answer that isn't ok although it says
// connected, and no answer at all.
test.each([
  [{ ok: true, connection: { status: "pending" } }],
  [{ ok: false, connection: { status: "connected" } }],
  [undefined],
])("%o says nothing of the connection, and can be asked again", async (answer) => {
  const getStatus = vi.fn().mockResolvedValue(answer);
  await openPanel({ getStatus });
  expect(readPage()).toContain("No fue posible comprobar la conexion.Mercado Libre devolvio un estado incompleto.");
  getStatus.mockResolvedValue(describeStatus({ status: "disconnected" }));
  click(findButton("Reintentar"));
  // Checked before settling, because the loading text must replace the error as soon as the button
  // is pressed.
  expect(readPage()).toContain("Comprobando conexion con Mercado Libre...");
  await settle();
  expect(readPage()).toContain("Conecta tu cuenta vendedora");
});

test("each linked product says how many units both sides count, also one that is hidden from the marketplace", async () => {
  const { asked } = await openPanel({});
  const rows = [...document.querySelectorAll("li")].map((row) => row.textContent);
  // Products that need attention come first, because the list can be long.
  expect(rows).toEqual([
    "Faltan 2 unidades de Sal.",
    "PanMCO1Quorvi 1.200 - Mercado Libre Sin confirmarPendiente",
    "MCO2MCO2Quorvi 1.200 - Mercado Libre Sin confirmarFull 3 - Local No editableDiferente",
  ]);
  // The click only asks. The question is kept in asked and nothing is unlinked.
  click(findButton("Desvincular MCO2"));
  expect(asked[0]?.msg).toContain("el stock de este producto.");
});

test("while something runs, nothing else can be changed until the status is there again", async () => {
  const getStatus = vi.fn().mockResolvedValue(describeStatus());
  const { told } = await openPanel({ getStatus, refreshAllStatus: { ok: true } });
  let failReading = (_: Error) => {};
  // From now on reading the status hangs, so the test can look at the time between the finished
  // action and the new status.
  getStatus.mockReturnValue(
    new Promise((_, reject) => {
      failReading = reject;
    }),
  );
  click(findButton("Comprobar stock"));
  await settle();
  expect(told).toEqual(["success: Estado de stock actualizado."]);
  // The action has already reported success, but the buttons stay locked until the status has been
  // read again.
  expect(findButton("Pausar stock").disabled).toBe(true);
  await act(async () => failReading(new Error("La línea se cortó.")));
  expect(findButton("Pausar stock").disabled).toBe(false);
  // When a refresh in the background fails, no message appears and the known state remains.
  expect(told).toHaveLength(1);
  expect(readPage()).toContain("ANA_VENDE");
});

test("what fails leaves no stock on the screen that was equal before the line broke", async () => {
  const { client, told } = await openPanel({ syncAll: vi.fn().mockRejectedValue(new Error("No responde.")) });
  // The status that is read after the failure has another count, 8 instead of 1200. Finding 8 on
  // the page proves that the old numbers were replaced.
  client.getStatus.mockResolvedValue({ ...describeStatus(), publications: [{ ...LINK, desiredStockQuantity: 8 }] });
  click(findButton("Igualar todo el stock"));
  await settle();
  expect(told).toEqual(["error: No responde."]);
  expect(readPage()).toContain("Quorvi 8 - Mercado Libre Sin confirmarPendiente");
  expect(document.querySelector("[role=alert]")?.textContent).toContain("No responde.");
});

test("pausing asks first, resuming doesn't", async () => {
  const { client, asked } = await openPanel({ setSyncPaused: { ok: true } });
  click(findButton("Pausar stock"));
  expect(client.setSyncPaused).not.toHaveBeenCalled();
  // The next status says that the stock is paused, which makes the button offer to resume. It must
  // be set before the question's action runs.
  client.getStatus.mockResolvedValue(describeStatus({ syncPaused: true }));
  // Does what the dialog would do once the person agrees.
  await act(async () => asked[0]?.action?.());
  click(findButton("Reanudar stock"));
  await settle();
  // Pausing sends a fixed phrase as confirmation, and resuming sends an empty one.
  expect(client.setSyncPaused.mock.calls).toEqual([
    [{ ...place, paused: true, confirmation: "PAUSAR STOCK" }],
    [{ ...place, paused: false, confirmation: "" }],
  ]);
});

// Both answers are ok as requests. Only the state inside the result decides between success and
// error.
test.each([
  ["synced", "success: Mercado Libre confirmo el stock actual de Quorvi."],
  ["divergent", "error: La vinculacion sigue activa, pero Mercado Libre aun no confirma el stock."],
])("stock that the marketplace calls %s after it was sent reads %s", async (stockSyncStatus, notice) => {
  const { told } = await openPanel({ syncProduct: { ok: true, result: { stockSyncStatus } } });
  click(findButton("Igualar stock de Pan"));
  await settle();
  expect(told).toEqual([notice]);
});

test("who only looks can check the stock, and change nothing", async () => {
  await openPanel({}, false);
  // Buttons with aria-expanded are left out, because they open and close parts of the page and
  // change no data.
  const enabled = [...document.querySelectorAll<HTMLButtonElement>("button:not([aria-expanded])")].filter(
    ({ disabled }) => !disabled,
  );
  expect(enabled.map(({ textContent }) => textContent)).toEqual(["Comprobar stock"]);
});

// The address comes from the client's answer, so it is checked before it is opened. The refusal
// appears both as a notice and on the page.
test("a page that isn't the marketplace's never opens", async () => {
  const { told } = await openPanel({
    getStatus: describeStatus({ status: "disconnected" }),
    startConnection: { authorizationUrl: "https://elsewhere.example/" },
  });
  click(findButton("Conectar Mercado Libre"));
  await settle();
  expect(told).toEqual(["error: Mercado Libre devolvio una URL de autorizacion invalida."]);
  expect(document.querySelector("[role=alert]")?.textContent).toContain("URL de autorizacion invalida");
});

test("where Quorvi can't reach the marketplace yet, nobody is asked to try again", async () => {
  const look = vi.spyOn(connectedServices, "isServiceConnected").mockReturnValue(false);
  // Registered right after the spy, so the real function returns even when an expectation fails.
  onTestFinished(() => look.mockRestore());
  await openPanel({});
  expect(readPage()).toContain("Quorvi todavía no está conectado con Mercado Libre.");
  expect(document.querySelector("button")).toBeNull();
});
