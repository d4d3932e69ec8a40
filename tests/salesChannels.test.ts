/*
 * Drives the sales channel pages on a phone-sized till, with a cloud handle that writes records
 * and receives stock behind the till's back. The first test goes through one long session, in
 * which each step builds on the last: an account is connected, a product is linked, its stock
 * changes, syncing is paused and resumed, and the catalogue file is downloaded. The second signs
 * in as a profile with a single permission and follows the same way to the marketplace. Both start
 * from an owner of their own.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("an owner connects a marketplace, sees stock follow, pauses it, and downloads what Meta would read", async ({
  openTill,
}) => {
  const owner = await createOwner("sales-channels@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const lamp = { id: "lampara", storeId: "la-esquina", name: "Lámpara", price: 85_000, stock: 2 };
  // The other photos are served from this machine, from which social networks can't load them.
  await cloud.write("inventory", "lampara", { ...lamp, images: ["https://fotos.example/lampara.jpg"] });
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Canales de venta" }).tap();
  await page.getByRole("button", { name: "Administrar Mercado Libre" }).tap();
  await page.getByRole("button", { name: "Conectar Mercado Libre" }).tap();
  await page.getByText("LA_ESQUINA_TIENDA").tap();
  await page.getByRole("button", { name: "Permitir" }).tap();
  // The same locator serves until the test leaves the marketplace. It is looked up anew at each
  // use, so it still works after linkRice has gone to other pages and come back.
  const channel = page.getByRole("dialog", { name: "Mercado Libre" });
  await channel.getByRole("heading", { name: "LA_ESQUINA_TIENDA" }).waitFor();

  await linkRice(page);
  const rice = channel.getByRole("listitem").filter({ hasText: "Arroz 500 g" });
  // Linking starts with equal counts on both sides. The sums below start from this 64.
  await rice.getByText("Quorvi 64 - Mercado Libre 64").waitFor();
  await cloud.receiveStock("Arroz 500 g", 6);
  await channel.getByRole("button", { name: "Comprobar stock" }).tap();
  // 64 and the 6 units received make 70, and the marketplace must have followed.
  await rice.getByText("Quorvi 70 - Mercado Libre 70").waitFor(ONE_STEP);

  await channel.getByRole("button", { name: "Pausar stock" }).tap();
  await page.getByRole("button", { name: "Confirmar" }).tap();
  await channel.getByText("Stock pausado").waitFor();
  // This unit arrives during the pause, so the till's own stock goes to 71 while the marketplace
  // must stay at 70.
  await cloud.receiveStock("Arroz 500 g", 1);
  await channel.getByRole("button", { name: "Comprobar stock" }).tap();
  await rice.getByText("Mercado Libre 70").waitFor();
  await channel.getByRole("button", { name: "Reanudar stock" }).tap();
  // Resuming alone must bring the marketplace up to 71. No further stock check is pressed here.
  await rice.getByText("Quorvi 71 - Mercado Libre 71").waitFor(ONE_STEP);

  await page.goBack();
  await page.getByRole("button", { name: "Administrar Meta y WhatsApp Business" }).tap();
  await downloadFeed(page);
  await page.getByRole("button", { name: "Abrir configuracion de Meta" }).tap();
  await page.getByRole("button", { name: "Volver a canales de venta" }).tap();
  await page.getByRole("dialog", { name: "Meta y WhatsApp Business" }).waitFor();
});

/**
 * Expects the marketplace's dialog to be open, and goes back to it at the end, because the caller
 * reads the linked product there.
 */
async function linkRice(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Ver y vincular publicaciones" }).tap();
  await page.getByRole("button", { name: "Abrir detalle de Arroz 500 g" }).tap();
  await page.getByRole("button", { name: "Vincular con Quorvi" }).tap();
  await page.getByLabel("Buscar producto de Quorvi").fill("arroz");
  await page.getByRole("button", { name: /^Arroz 500 g/ }).tap();
  await page.getByRole("button", { name: "Vincular y sincronizar" }).tap();
  await page.getByText("Publicacion vinculada").waitFor();
  await page.goBack();
}

async function downloadFeed(page: Page): Promise<void> {
  // The wait has to begin before the tap, or a quick download could be missed. It is awaited after
  // the tap, since nothing is downloaded until then.
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "Descargar CSV" }).tap();
  const file = await download;
  expect(file.suggestedFilename()).toBe("catalogo-meta.csv");
  // The dot doesn't match a line break, so the lamp has to be in the row straight after the
  // header.
  expect(await readFile(await file.path(), "utf8")).toMatch(/^id,title,.*\nlampara,/);
}

test("a cashier who looks after the sales channels alone finds them, and connects a marketplace", async ({
  openTill,
}) => {
  const owner = await createOwner("channel-keeper@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("profiles", "cashier", { permissions: ["marketplaces_manage"] });
  // A pending request in the same store, which this profile has no permission for. It must not add
  // a section to what the cashier sees.
  const request = { storeId: "la-esquina", status: "pending", requestedDiscount: 15, subtotal: 48_000 };
  await cloud.write("discount_requests", "for-others", { ...request, date: "2026-01-11T10:00:00.000Z" });
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Abrir menú" }).tap();
  await page.getByTitle("Cambiar perfil operativo").tap();
  await page.getByRole("button", { name: "Caja 1" }).tap();
  await page.getByLabel("Clave del perfil").fill("1234");
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Canales de venta" }).tap();
  await page.getByRole("button", { name: "Administrar Mercado Libre" }).tap();
  await page.getByRole("button", { name: "Conectar Mercado Libre" }).tap();
  await page.getByRole("button", { name: "Permitir" }).tap();
  await page.getByRole("button", { name: "Desconectar cuenta" }).waitFor();
  // The whole text is compared, so one more section would fail the test.
  expect(await page.locator('[data-quorvi-admin-sections="true"]').innerText()).toBe("Canales de venta");
});
