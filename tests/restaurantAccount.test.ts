/*
 * Three tests settle the checks of a restaurant's tables as its staff would: dividing and
 * reversing payments, paying a part with points, and balancing the cash drawer. Each opens its own
 * kitchen for a separate owner, then works on the card of one table and the dialog behind it. A
 * card that disappears from the queue is the sign that its check is settled, and a reversal brings
 * it back.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openKitchen } from "./openKitchen";

test("a table's check is divided, one guest pays at once and the other at the till, and the table is free", async ({
  openTill,
}) => {
  const page = await openKitchen(openTill, "restaurant-account@quorvi.test");
  const card = page.locator("article").filter({ hasText: "Mesa 7" });
  // The title is matched by its start only. The locator is looked up at each use, so it also finds
  // the dialog when the closed order is opened again.
  const account = page.getByRole("dialog", { name: /^Cuenta · / });
  await card.getByRole("button", { name: /^Cuenta · / }).click();
  await account.getByRole("tab", { name: "Dividir o recombinar" }).click();
  await account.getByRole("button", { name: "Forma de cuenta" }).click();
  // This dialog is looked up from the page, not within the account's dialog.
  await page.getByRole("dialog", { name: "Forma de cuenta" }).getByRole("button", { name: "Partes iguales" }).click();
  await account.getByLabel("Nombre cuenta 1").fill("Ana");
  await account.getByLabel("Nombre cuenta 2").fill("Leo");
  await account.getByRole("button", { name: "Guardar distribución" }).click();

  // The payment goes to the selected share, so Ana's has to be pressed before it is registered.
  await account.getByRole("button", { name: /^Ana/, pressed: true }).waitFor();
  await account.getByRole("button", { name: "Registrar abono" }).click();
  // After Ana's payment the selection moves on to Leo. Without this wait, the tip and the cash
  // could be entered for the wrong share.
  await account.getByRole("button", { name: /^Leo/, pressed: true }).waitFor();
  await account.getByRole("switch", { name: /Propina voluntaria/ }).click();
  await account.getByRole("textbox", { name: "Propina", exact: true }).click();
  // The amount is typed key by key into the focused field, as a person does it, while fill would
  // set the whole value at once.
  await page.keyboard.type("2000");
  await account.getByLabel("Efectivo recibido").fill("50000");
  await account.getByRole("button", { name: "Liquidar cuenta" }).click();

  const till = page.getByRole("region", { name: "Liquidación protegida de restaurante" });
  await till.getByText("Propina aceptada").waitFor();
  await till.getByText("$ 7.500").waitFor();
  // The first "Liquidar cuenta" leads from the account to the till. This second one, within the
  // till's region, completes the payment.
  await till.getByRole("button", { name: "Liquidar cuenta" }).click();
  await page.getByText("Cuenta liquidada sin descontar inventario nuevamente.").waitFor();
  await page.getByRole("heading", { name: "Pedidos", exact: true }).waitFor();
  await expect.poll(() => card.count(), ONE_STEP).toBe(0);

  // The till took Leo's money by mistake, so the closed order is reopened.
  await page.getByText("Pedidos cerrados").click();
  // A settled check has no card in the queue any more, so the order is searched by its number.
  await page.getByLabel("Número del pedido").fill("6");
  await page.getByRole("button", { name: "Buscar", exact: true }).click();
  await account.getByText("Esta cuenta está pagada.").waitFor();
  await account.getByText("Pagos y reversiones").click();
  // Both payments can be reversed. Leo paid after Ana, and the last button is his.
  await account.getByRole("button", { name: "Reversar" }).last().click();
  const reversal = page.getByRole("dialog", { name: "Reversar pago" });
  await reversal.getByLabel("Motivo").fill("Mesa equivocada");
  await reversal.getByRole("button", { name: "Confirmar" }).click();
  await page.getByText("Reversión registrada y saldo reabierto sin modificar inventario.").waitFor();
  await account.getByRole("button", { name: "Cerrar" }).click();
  // The reopened order's card may be out of view, and would then not be found.
  await scrollToOrders(page);
  await card.getByRole("button", { name: /^Cuenta · / }).click();

  // Leo has left without paying.
  await account.getByRole("button", { name: "No se cobrará" }).click();
  const waiver = page.getByRole("dialog", { name: "No se cobrará" });
  await waiver.getByLabel("Motivo").fill("Se fue sin pagar");
  await waiver.getByRole("button", { name: "Confirmar" }).click();
  // A waived debt takes the card out of the queue just as a payment does.
  await expect.poll(() => card.count(), ONE_STEP).toBe(0);
});

test("a regular guest pays a part with their points, and whoever serves them reads what they can't eat", async ({
  openTill,
}) => {
  const page = await openKitchen(openTill, "restaurant-points@quorvi.test");
  const card = page.locator("article").filter({ hasText: "Mesa 7" });
  await card.getByRole("button", { name: /^Cuenta · / }).click();
  const points = page.locator("[data-quorvi-loyalty-check]");
  await points.getByRole("button", { name: "Comensal registrado" }).click();
  await page.getByRole("dialog", { name: "Comensal registrado" }).getByText("Camila Ortega").click();
  // Consent is given before the guest is linked, and points are applied only after that.
  await points.getByText("Consentimiento para vincular esta cuenta").click();
  await points.getByRole("button", { name: "Vincular comensal" }).click();
  await points.getByRole("textbox").fill("300");
  await points.getByRole("button", { name: "Aplicar puntos" }).click();
  await points.getByText("300 puntos aplicados").waitFor();
  // The allergy has to be on the table's card itself, outside the points panel, where staff see it
  // without opening anything.
  await card.getByText("Alergia declarada: maní").waitFor();
  await page.getByRole("button", { name: "Registrar abono" }).click();
  await page.getByText(/Ganó 78 puntos\.$/).waitFor();
});

test("the drawer expects what was paid in cash at tables and at the counter, and closes with what is missing", async ({
  openTill,
}) => {
  const page = await openKitchen(openTill, "restaurant-shift@quorvi.test");
  const shift = page.locator("[data-quorvi-restaurant-shift]");
  // The panel is folded, so its summary is clicked before anything inside is used. This happens
  // again after the return from the counter.
  await shift.locator("summary").click();
  await shift.getByText("Sin jornada").waitFor();
  await shift.getByRole("button", { name: "Abrir nueva jornada" }).click();
  await page.getByLabel("Efectivo inicial").fill("50000");
  await page.getByRole("button", { name: "Confirmar apertura" }).click();
  await shift.getByText("Abierta").waitFor();

  await scrollToOrders(page);
  const card = page.locator("article").filter({ hasText: "Mesa 2" });
  await card.getByRole("button", { name: /^Cuenta · / }).click();
  const account = page.getByRole("dialog", { name: /^Cuenta · / });
  await account.getByRole("button", { name: "Registrar abono" }).click();
  // Waiting for the card to go makes sure the table's payment is through before the sale at the
  // counter begins.
  await expect.poll(() => card.count(), ONE_STEP).toBe(0);

  // Cash from sales at the counter goes into the same drawer.
  await page.getByRole("button", { name: "Tomar pedido" }).first().click();
  await page.getByRole("radio", { name: "Cobro inmediato" }).click();
  await page.getByRole("button", { name: "Agregar Limonada de coco al pedido" }).click();
  await page.getByRole("button", { name: "Registrar cobro" }).click();
  await page.getByText(/^Venta QV-/).waitFor();
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();

  await shift.locator("summary").click();
  // Each attempt refreshes the shift first, so the poll doesn't depend on the panel following new
  // payments by itself. The expected 192,000 contain the 50,000 from the opening, which leaves
  // 142,000 for the table and the counter together.
  const countExpected = async () => {
    await shift.getByRole("button", { name: "Actualizar jornada" }).click();
    return shift.getByText("$ 192.000").count();
  };
  await expect.poll(countExpected, ONE_STEP).toBe(1);
  await shift.getByRole("button", { name: "Cerrar jornada" }).click();
  const closing = page.getByRole("dialog", { name: "Cerrar jornada de caja" });
  await closing.getByText("$ 192.000").waitFor();
  await closing.getByLabel("Efectivo contado").click();
  // 191,500 counted - 192,000 expected = -500, the difference in the last message. The closing
  // also gets a reason for the exception.
  await page.keyboard.type("191500");
  await closing.getByText("Cerrar con excepción administrativa").click();
  await closing.getByLabel("Motivo de la excepción").fill("Sigue la noche");
  await closing.getByRole("button", { name: "Confirmar cierre" }).click();
  await page.getByText("Jornada cerrada. Diferencia: $ -500.").waitFor();
});

/** In a long queue, only visible cards are in the page. */
const scrollToOrders = (page: Page) =>
  page.getByRole("heading", { name: "Pedidos y cuentas por atender" }).scrollIntoViewIfNeeded();
