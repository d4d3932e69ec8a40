/*
 * Takes a store through loss and recovery on two devices that share only the owner's cloud. The
 * first device changes a price, exports a backup and then deletes a product, and the second loads
 * that file and merges it. The names in the cloud's inventory are the measure: they stay the same
 * after the merge, and the product returns there only when it is edited.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { editProduct, findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a new device gets from a backup what the store has lost since, and the cloud hears of it with its first edit", async ({
  openTill,
}) => {
  const owner = await createOwner("backup@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const till = await openInventory(await openTill(owner));
  const form = await editProduct(till, "Pan campesino");
  await form
    .getByLabel(/^Venta/)
    .first()
    .fill("8500");
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.waitFor({ state: "hidden" });
  await openRecovery(till);
  // The wait starts before the press and is awaited after it, since a download that begins in
  // between would otherwise be missed.
  const saving = till.waitForEvent("download");
  await till.getByRole("button", { name: "Backup global" }).click();
  const download = await saving;
  expect(download.suggestedFilename()).toMatch(/^quorvi-backup-La-Esquina-.*\.json$/);
  await till.getByText("Copia integral de la tienda exportada").waitFor();
  const buffer = await readFile(await download.path());
  const backup = JSON.parse(buffer.toString());
  expect(backup.migration.manifest).toMatchObject({ status: "complete", failedRequiredSources: [] });
  // The price change made above has to be the first entry of the audit in the file. It may list
  // other changes too.
  const [edit] = backup.migration.data.collections.inventory_stock_audit;
  expect(edit.changes).toContainEqual({ scope: "product", field: "price", before: 7900, after: 8500 });
  // Looks through the whole text of the file, so a PIN or its hash is found at whatever depth it
  // is stored.
  expect(buffer.toString()).not.toMatch(/"pin(Hash)?"|pbkdf2/);

  await till.getByRole("button", { name: "Cerrar" }).click();
  await openInventory(till);
  await (await findProduct(till, "Aguacate")).getByRole("button", { name: "Eliminar producto" }).click();
  await till.getByRole("dialog", { name: "Eliminar Producto" }).getByRole("button", { name: "Sí, confirmar" }).click();
  const listProducts = async () => (await cloud.list("inventory")).map(({ name }) => name).sort();
  await expect.poll(listProducts, ONE_STEP).not.toContain("Aguacate");
  // Taken only after the deletion has reached the cloud. An earlier list could still contain
  // Aguacate, and the comparison after the merge would then mean nothing.
  const known = await listProducts();
  // From here on, the first device can't send anything that would change the list.
  await till.context().close();

  const next = await openTill(owner);
  await openRecovery(next);
  const load = (content: Buffer) =>
    next.getByLabel("Cargar backup").setInputFiles({ name: "a.json", mimeType: "application/json", buffer: content });
  // Without its last 100 bytes the file lacks the closing brace, so it can't be parsed and must be
  // refused.
  await load(buffer.subarray(0, -100));
  await next.getByText("El archivo no parece ser un backup valido de Quorvi.").waitFor();
  await load(buffer);
  await next.getByText(`Inventario ${backup.counts.inventory} - `).waitFor();
  await next.getByRole("button", { name: "Mezclar backup" }).click();
  await next.getByText("Backup mezclado con datos actuales.").waitFor();

  await next.getByRole("button", { name: "Cerrar" }).click();
  await openInventory(next);
  await (await findProduct(next, "Aguacate")).waitFor();
  // Read once, without polling, because nothing is expected to change: the product is back on the
  // device but not in the cloud.
  expect(await listProducts()).toEqual(known);

  const edited = await editProduct(next, "Aguacate");
  await edited
    .getByLabel(/^Venta/)
    .first()
    .fill("3100");
  await edited.getByRole("button", { name: "Guardar producto" }).click();
  await edited.waitFor({ state: "hidden" });
  await expect.poll(listProducts, ONE_STEP).toContain("Aguacate");
});

async function openRecovery(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Recuperación y backup" }).click();
  // This has to hold on the new device too, where Aguacate is already deleted: the page doesn't
  // offer it for recovery, so the test depends on the backup.
  await page.getByText("Sin eliminaciones recuperables").waitFor();
}
