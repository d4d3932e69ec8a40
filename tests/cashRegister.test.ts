/*
 * Checks the money in a drawer from two sides: a full turn on a phone, with a base that needs
 * approval and a count that falls short, and a withdrawal from a turn that is already open. Both
 * tests switch on the cashier mode and write the earlier shift to the cloud before the till opens,
 * because the till takes its starting figures from there.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a cashier's turn, from a base that the owner agrees to until the count that the next one begins with", async ({
  openTill,
}) => {
  const owner = await createOwner("cash-register@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { cashierMode: true });
  await cloud.write("shifts", "yesterday", {
    id: "yesterday",
    storeId: "la-esquina",
    profileId: "cashier",
    status: "closed",
    endTime: "2026-01-10T20:00:00.000Z",
    actualCash: 120_000,
  });
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Caja 1" }).tap();
  await page.getByLabel("Clave del perfil").fill("1234");

  const base = page.getByLabel("Base en efectivo");
  // The suggested base is what was counted when the last turn closed. It comes from the cloud,
  // hence the poll.
  await expect.poll(() => base.inputValue(), ONE_STEP).toBe("120.000");
  // Nobody has typed anything yet, so a form that only shows a suggestion must not hold back an
  // update.
  expect(await page.locator('[data-quorvi-update-block="true"]').count(), "what an update waits for").toBe(0);
  // This base differs from the 120,000 that were counted, so the turn can't begin before it is
  // approved.
  await base.fill("100000");
  await page.getByRole("button", { name: "Iniciar Turno" }).tap();
  await page.getByText("Esta base esta esperando autorización del administrador.").waitFor();
  await cloud.approveRequests();
  // The approval was given in the cloud, and the till has to offer this button without being
  // reloaded.
  await page.getByRole("button", { name: "Iniciar turno autorizado" }).tap();

  await page.getByText("Saldo actual:").waitFor();
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  await page.getByRole("button", { name: /^Agua 600 ml/ }).tap();
  // Back leaves the product search and returns to the sale, with the water still in the cart.
  await page.goBack();
  await page.getByRole("button", { name: "Procesar" }).tap();
  // The base of 100,000 and the sale of 2,200 in cash.
  await page.getByText("$\u00a0102.200").waitFor();

  await page.getByRole("button", { name: "Cerrar Caja" }).tap();
  // 200 less than the expected 102,200, which gives the negative difference below.
  await page.getByLabel("Efectivo Físico en Caja *").fill("102000");
  await page.getByRole("button", { name: "Confirmar Cierre Definitivo" }).tap();
  await page.getByText("Caja cerrada con descuadre negativo de $\u00a0-200").waitFor();
  // The next turn is offered the 102,000 that were really counted, not the 102,200 that should
  // have been there.
  await expect.poll(() => base.inputValue()).toBe("102.000");
  const turn = (await cloud.list("shifts")).find(({ id }) => id !== "yesterday");
  expect(turn).toMatchObject({ status: "closed", baseAmount: 100_000, cashSales: 2_200, difference: -200 });
});

test("what somebody takes home out of their drawer isn't missing there", async ({ openTill }) => {
  const owner = await createOwner("cash-taken-home@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { cashierMode: true });
  const startTime = new Date().toISOString();
  const turn = { storeId: "la-esquina", status: "open", baseAmount: 50_000, startTime, updatedAt: startTime };
  // The turn belongs to the owner's profile and is already open, so the till starts with 50,000 in
  // that drawer and no base has to be entered.
  await cloud.write("shifts", "of-ana", { ...turn, id: "of-ana", profileId: "owner", profileName: owner.name });
  const page = await openTill(owner);
  await page.getByRole("button", { name: owner.name }).click();
  await page.getByRole("button", { name: "Finanzas", exact: true }).click();
  // The search is limited to the region of the available profits, so that a button of the same
  // name elsewhere isn't pressed.
  await page.getByRole("region", { name: "Ganancias disponibles" }).getByRole("button", { name: "Retirar" }).click();
  const form = page.getByRole("dialog", { name: "Registrar Retiro" });
  await form.getByLabel("Monto *").fill("9000");
  await form.getByRole("button", { name: "Cuenta de donde sale el dinero" }).click();
  await page.getByRole("button", { name: /^Efectivo ·/ }).click();
  await form.getByText("De la caja de Ana Torres").waitFor();
  await form.getByRole("button", { name: "Confirmar" }).click();
  await page.getByRole("button", { name: "Ventas", exact: true }).click();
  // 50,000 - 9,000 = 41,000: the withdrawal lowers what the drawer is expected to hold.
  await page.getByText("$\u00a041.000").waitFor();
  await page.getByRole("button", { name: "Cerrar Caja" }).click();
  // The closing form lists the withdrawal separately, so the 9,000 are accounted for and don't
  // look like a shortfall.
  await page.getByText("Pagos y retiros:-$\u00a09.000").waitFor();
});
