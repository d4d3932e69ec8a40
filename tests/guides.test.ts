/*
 * Creates guides for three orders whose requests end differently: one succeeds at once, one
 * continues in the background and one stays unconfirmed until somebody retries. The orders are
 * written straight into the cloud, and the guides are then asked for on the orders page as a
 * person would. At the end, the test signs in to the sample carriers' portal and compares its list
 * with the numbers on the cards. That list decides whether any order got a second guide.
 */
import type { Locator, Page } from "playwright-core";
import { expect, inject } from "vitest";
import { sampleAccount } from "../backend/shipping/played/sampleAccounts";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { describeQuotedOrder } from "./quotedOrder";
import { createOwner } from "./signIn";

test("guides come at once, after a while or after somebody has looked for them, and each is paid once", async ({
  openTill,
}) => {
  const owner = await createOwner("guides@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  const orders = { ready: "Eva Ruiz", slow: "Tomás Peña", unclear: "Inés Vidal" };
  for (const [id, name] of Object.entries(orders)) await cloud.write("orders", id, describeQuotedOrder(id, name));
  // Somebody has given the first buyer an address for parcels, which no other screen shows.
  const { customerSnapshot: buyer } = describeQuotedOrder("ready", orders.ready);
  // The customer's own record now has another address than the order. The label dialog below must
  // show this one as well as "Dirección: Calle 10 # 4-32".
  await cloud.write("customers", buyer.id, { ...buyer, storeId: "la-esquina", shippingAddress: "Carrera 80 # 1-2" });
  const page = await openTill(owner);
  await openOrders(page);
  // Closes the question that covers the page after each guide.
  const question = page.getByRole("dialog", { name: "¿Deseas imprimir la guía?" });
  // The question can appear at any step, so it is handled whenever it gets in the way of an
  // action, not at a fixed place in the test.
  await page.addLocatorHandler(question, () => question.getByRole("button", { name: "No ahora" }).click());
  const banner = page.getByTestId("shipping-guide-generation-banner");

  await findCard(page, orders.ready).getByRole("button", { name: "Generar guia" }).click();
  const label = page.getByRole("dialog").filter({ hasText: "La guía saldrá para" });
  for (const text of ["Eva Ruiz", "Carrera 80 # 1-2", "MEDELLIN - ANTIOQUIA", "Dirección: Calle 10 # 4-32"]) {
    await label.getByText(text, { exact: true }).waitFor();
  }
  // The dialog is cancelled after its texts are read, and the guide is asked for afresh below. The
  // count at the end would also reveal a guide made by this first opening.
  await label.getByRole("button", { name: "Cancelar" }).click();
  await askForGuide(page, orders.ready, "Frágil");
  await banner.getByText("Guía generada correctamente").waitFor();
  await banner.getByRole("button", { name: "Ocultar aviso de generación de guía" }).click();
  const readyGuide = await readGuideNumber(page, orders.ready);

  await askForGuide(page, orders.slow, "prueba en cola");
  await page.getByText("La solicitud quedó guardada y continuará aunque cambies de pantalla.").waitFor();
  // The reload comes right after the notice, so the request has to go on without the page that
  // made it.
  await page.reload();
  await openOrders(page);
  // The guide may have arrived before the page was reloaded, which then shows no notice.
  const slowGuide = await readGuideNumber(page, orders.slow);

  await askForGuide(page, orders.unclear, "prueba sin confirmar");
  await banner.getByText("Guía pendiente de confirmación").waitFor();
  // The banner must warn that the carrier's list should be looked at first, because a retry could
  // otherwise create a guide that already exists.
  await banner.getByText("Al reintentar confirmas que ya revisaste 99Envíos").waitFor();
  await banner.getByRole("button", { name: "Reintentar" }).click();
  await banner.getByText("Guía generada correctamente").waitFor();

  const guides = await listCarrierGuides(await page.context().newPage());
  // No row would mean a lost guide, and two rows a guide paid twice. The retried order is the
  // likeliest to have two.
  for (const id of Object.keys(orders)) expect(guides.filter((row) => row.includes(`QV-${id}`))).toHaveLength(1);
  // The number on the card must be the one that the carrier lists for the same order, not merely
  // some number.
  expect(guides.find((row) => row.includes("QV-ready"))).toContain(readyGuide);
  expect(guides.find((row) => row.includes("QV-slow"))).toContain(slowGuide);
});

const openOrders = (page: Page) =>
  page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();

const findCard = (page: Page, customer: string): Locator => page.getByRole("article").filter({ hasText: customer });

/**
 * Returns after the last click without waiting for the guide. The caller waits for the outcome,
 * which differs from order to order.
 */
async function askForGuide(page: Page, customer: string, observation: string): Promise<void> {
  await findCard(page, customer).getByRole("button", { name: "Generar guia" }).click();
  const dialog = page.getByRole("dialog", { name: "¿Desea poner alguna observación?" });
  await dialog.getByLabel("Observación").fill(observation);
  await dialog.getByRole("button", { name: "Generar guía" }).click();
}

/**
 * Opens the summary, then waits until the button with the number is there. For a guide that is
 * still on its way, this read is therefore also the wait for its arrival.
 */
async function readGuideNumber(page: Page, customer: string): Promise<string> {
  const card = findCard(page, customer);
  await card.getByRole("button", { name: "Ver resumen" }).click();
  return card.getByRole("button", { name: /^Copiar numero de guia/ }).innerText();
}

/** Lists the guides in the carriers' portal, which are those that the store pays for. */
async function listCarrierGuides(portal: Page): Promise<string[]> {
  const address = `${inject("backendUrl")}/sample-carriers`;
  await portal.goto(`${address}/login-top`);
  await portal.getByLabel("Correo").fill(sampleAccount.email);
  await portal.getByLabel("Contraseña").fill(sampleAccount.password);
  await portal.getByRole("button").click();
  await portal.getByRole("link", { name: "Envíos" }).click();
  // Reading the rows does not wait for anything, so the heading must show first that the list's
  // page has opened.
  await portal.getByRole("heading", { name: "Historial de envíos" }).waitFor();
  return portal.getByRole("row").allInnerTexts();
}
