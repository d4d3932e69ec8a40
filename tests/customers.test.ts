/*
 * Two browser tests follow a store's customers. The first exports them on one till, changes the
 * file in memory and restores it twice on another till of the same owner, so that the second round
 * shows whether anyone is doubled. The second walks from an order to its customer, to an earlier
 * purchase and back again, which checks that closing each view returns to the one beneath it. Both
 * depend on the customer Marta Rincón, whom a new owner's store already has.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the customers go into a file, are corrected there, and come back on another device without doubles", async ({
  openTill,
}) => {
  const owner = await createOwner("customers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // A new store creates this customer itself, but at an unknown time, so the test does it first.
  const general = { storeId: "la-esquina", name: "General", phone: "0", document: "0", isGeneralCustomer: true };
  await cloud.write("customers", "general-la-esquina", general);
  // Both tills belong to the same owner and are opened one after the other. One exports and later
  // has to show the changes, the other restores.
  const [till, office] = [await openTill(owner), await openTill(owner)];

  await openCustomers(till);
  await till.getByRole("button", { name: "Opciones de clientes" }).click();
  // The wait starts before the click, since a download that began earlier would be missed.
  const saving = till.waitForEvent("download");
  await till.getByRole("menuitem", { name: "Exportar base de clientes" }).click();
  const download = await saving;
  expect(download.suggestedFilename()).toMatch(/^quorvi-clientes-La-Esquina-\d{4}-\d\d-\d\d\.json$/);
  const file = JSON.parse(await readFile(await download.path(), "utf8"));
  // The count comes from the file instead of being fixed, so the test doesn't depend on how many
  // customers a new store has.
  const known = file.customers.length;

  for (const customer of file.customers) if (customer.name === "Marta Rincón") customer.neighborhood = "Chapinero";
  // This row has Spanish keys, no id, a name in lower case and a phone with spaces. The import has
  // to understand it, and has to recognize it again in the second round.
  file.customers.push({ nombre: "rosa elena díaz", telefono: "301 555 0199" });
  await openCustomers(office);
  // The same file is restored twice. The first round creates Rosa and updates the known customers;
  // the second creates nobody and updates one more than before, since Rosa now exists. The file
  // has known + 1 rows each time.
  for (const [created, updated] of [
    [1, known],
    [0, known + 1],
  ]) {
    const body = { name: "clientes.json", mimeType: "application/json", buffer: Buffer.from(JSON.stringify(file)) };
    await office.getByLabel("Restaurar base de clientes").setInputFiles(body);
    const preview = office.getByRole("dialog", { name: "Restaurar clientes", exact: true });
    await preview.getByText(`${file.customers.length} filas leídas.`).waitFor();
    expect(await preview.getByRole("definition").allTextContents()).toEqual([`${created}`, `${updated}`, "0"]);
    await preview.getByRole("button", { name: "Restaurar" }).click();
    await office.getByRole("button", { name: "Restaurar clientes" }).click();
    // The next round must not read the counts of this preview, so it has to be gone first.
    await preview.waitFor({ state: "detached" });
  }

  // These changes were made on the other till, so this one can only have them through the cloud.
  await till.getByRole("button", { name: "Rosa Elena Díaz" }).waitFor();
  await till.getByRole("button", { name: "Marta Rincón" }).click();
  await till.getByText("Chapinero").waitFor();
  expect(await cloud.list("customers")).toHaveLength(known + 1);
});

test("from an order to its customer, through what they bought, and back", async ({ openTill }) => {
  const owner = await createOwner("customer-road@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The orders below are tied to Marta by her id in the cloud, which is different from a name that
  // merely matches.
  const marta = (await cloud.list("customers")).find(({ name }) => name === "Marta Rincón");
  const customer = { customerId: String(marta?.id), customerName: "Marta Rincón" };
  const order = { storeId: "la-esquina", status: "pending_delivery", paymentMethod: "Contra entrega", ...customer };
  const bread = { name: "Pan aliñado", price: 1_000, quantity: 4 };
  // The dates are a day apart, which makes the order of the lists certain. The newest comes first,
  // so "second" is opened from the list of orders and "first" is the last purchase.
  for (const [id, date] of [
    ["first", "2026-03-04T15:00:00.000Z"],
    ["second", "2026-03-05T15:00:00.000Z"],
  ] as const) {
    await cloud.write("orders", id, { ...order, id, date, orderNumber: `QV-${id}`, total: 4_000, items: [bread] });
  }

  const page = await openTill(owner);
  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  await page.getByRole("tab", { name: /contra entrega/i }).click();
  await page.getByRole("button", { name: "Marta Rincón" }).first().click();
  await page.getByRole("dialog").getByRole("button", { name: "Marta Rincón" }).click();

  const detail = page.getByRole("region", { name: "Información del cliente" });
  const purchases = detail.getByRole("article");
  // Until both purchases are there, the last one could be the wrong one.
  await expect.poll(() => purchases.count()).toBe(2);
  await purchases.last().getByRole("button", { name: "Ver pedido" }).click();
  await page.getByRole("dialog").getByText("QV-first").first().waitFor();
  // Escape closes only the order "first". Closing the customer after it has to bring back
  // "second", the order from which the walk began.
  await page.keyboard.press("Escape");
  await detail.getByRole("button", { name: "Cerrar" }).click();
  await page.getByRole("dialog").getByText("QV-second").first().waitFor();
});

async function openCustomers(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  await page.getByRole("button", { name: "Clientes", exact: true }).click();
  // Marta's button shows that the list has loaded, so an export right after this isn't taken from
  // an empty page.
  await page.getByRole("button", { name: "Marta Rincón" }).waitFor();
}
