/*
 * Asks for another sale date as a cashier, has it approved, and sells twice to see that the
 * permission lasts for one sale. Asking for the date and using it go through the same steps on the
 * screen, so one helper does both. The cloud is read at the end, where each sale has the day it
 * counts for and the day it was entered.
 */
import { expect } from "vitest";
import type { SaleRecord } from "../src/sales/records/saleRecords";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a cashier records one sale under the day that the owner allowed, and the next one under today", async ({
  openTill,
}) => {
  const owner = await createOwner("sale-date@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Abrir menú" }).tap();
  await page.getByTitle("Cambiar perfil operativo").tap();
  await page.getByRole("button", { name: "Caja 1" }).tap();
  await page.getByLabel("Clave del perfil").fill("1234");

  const choose15thOfLastMonth = async () => {
    await page.getByRole("button", { name: "Mas acciones de venta" }).tap();
    await page.getByRole("menuitem", { name: "Cambiar fecha de venta" }).tap();
    await page.getByRole("button", { name: /^Fecha de venta/ }).tap();
    await page.getByRole("button", { name: "Mes anterior" }).tap();
    // The spaces keep 15 from matching as part of a longer number, and each month has a 15th.
    await page.getByRole("button", { name: / 15 de / }).tap();
    await page.getByRole("button", { name: "Solicitar" }).tap();
    await page.getByRole("dialog").waitFor({ state: "hidden" });
  };
  await choose15thOfLastMonth();
  await page.getByText("Solicitud de cambio de fecha enviada al administrador.").waitFor();
  await cloud.approveRequests();
  const cancelDate = page.getByRole("button", { name: "Cancelar fecha de venta" });
  const takeDate = async () => {
    await choose15thOfLastMonth();
    // This looks once and doesn't wait, so a date not yet allowed gives false and the poll goes
    // through all the steps again.
    return cancelDate.isVisible();
  };
  // The request keeps waiting until the till has heard of the answer, and each attempt takes several steps.
  await expect.poll(takeDate, { timeout: 2 * ONE_STEP.timeout }).toBe(true);

  const sell = async () => {
    await page.getByRole("button", { name: "Buscar", exact: true }).tap();
    await page.getByRole("button", { name: /^Agua 600 ml/ }).tap();
    await page.goBack();
    await page.getByRole("button", { name: "Procesar" }).tap();
    await page.getByText("Carrito vacío").waitFor();
  };
  await sell();
  // The button goes away when the first sale has used up the date. Selling again before that could
  // put the second sale under the old day too.
  await cancelDate.waitFor({ state: "hidden" });
  await sell();
  const listDays = async () => {
    const sales = (await cloud.list("sales")) as unknown as SaleRecord[];
    // Times are compared as text, which gives their order as long as they are ISO strings of the
    // same form.
    const entered = sales.toSorted((first, second) => (first.createdAt < second.createdAt ? -1 : 1));
    return entered.map(({ operationalDate, createdAt }) => [operationalDate, createdAt].map(readDay));
  };
  const today = new Date().toDateString();
  const allowed = new Date();
  // Month and day are set in one call. On 31 March, going back a month alone would give 31
  // February, which rolls over into March. In January it leads to December of the year before.
  allowed.setMonth(allowed.getMonth() - 1, 15);
  await expect.poll(listDays, ONE_STEP).toEqual([
    [allowed.toDateString(), today],
    [today, today],
  ]);
});

const readDay = (time: string) => new Date(time).toDateString();
