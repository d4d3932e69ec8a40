/*
 * Closes a year at one till while a second one watches. A sale made before the workbook must be in
 * it and then vanish from the cloud; a sale made after it must survive the reset. Both tills have
 * to arrive at the same figure in the end, though only one of them did the closing.
 */
import { readFile } from "node:fs/promises";
import { expect } from "vitest";
import { readStoredZip } from "../src/core/runtime/testing/readStoredZip";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the year goes into a workbook and out of the books of every till, but for what was sold meanwhile", async ({
  openTill,
}) => {
  const owner = await createOwner("year-close@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Writes the sale first and the news second: a till that heard of it earlier could load the
  // sales without it. The id serves as version, so each sale announces a new one.
  const sell = async (id: string, total: number) => {
    const now = new Date().toISOString();
    const items = [{ name: "Jabón", price: total, cost: 1_000, quantity: 1 }];
    const sale = { id, orderNumber: id, storeId: "la-esquina", total, items, paymentMethod: "Efectivo" };
    await cloud.write("sales", id, { ...sale, date: now, createdAt: now, updatedAt: now });
    // Announces the sale as each till does, so that the others load it.
    const news = { localSync: { modules: { sales: { version: id, updatedAt: now } } } };
    await cloud.write("stores", "la-esquina", news, ["localSync.modules.sales"]);
  };
  await sell("QV-OLD", 8_000);
  const [till, other] = await Promise.all([openTill(owner, { acceptDownloads: true }), openTill(owner)]);
  for (const page of [till, other]) {
    await page
      .getByRole("complementary")
      .getByRole("button", { name: /^Finanzas/ })
      .click();
  }
  const reset = till.getByRole("button", { name: "2. Resetear Datos del Año" });
  // The reset stays locked until the workbook has been downloaded.
  expect(await reset.isDisabled()).toBe(true);
  const download = till.waitForEvent("download");
  await till.getByRole("button", { name: "1. Generar y Descargar Excel" }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe(`Quorvi_Cierre_${new Date().getFullYear()}.xlsx`);
  const sheets = await readStoredZip(new Blob([await readFile(await file.path())]));
  expect(sheets.find(({ name }) => name === "xl/worksheets/sheet5.xml")?.text).toContain("QV-OLD");

  // Comes after the workbook, which therefore lacks it. It brings 3.000 of profit and 1.000 of
  // cost, the 4.000 expected below; with the old sale it would be 12.000.
  await sell("QV-NEW", 4_000);
  await reset.click();
  await till.getByRole("button", { name: "Sí, confirmar" }).click();
  const listSales = async () => (await cloud.list("sales")).map(({ id }) => id);
  await expect.poll(listSales, ONE_STEP).toEqual(["QV-NEW"]);
  // Locked once more, as the workbook has served its purpose.
  await expect.poll(() => reset.isDisabled(), ONE_STEP).toBe(true);
  // The profit of the new sale and the cost of its goods, without the orders that had been paid before.
  for (const page of [till, other]) await page.getByText("Ganancia + capital: $ 4.000").waitFor();
});
