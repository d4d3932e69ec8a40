/*
 * Follows a blocked catalog through three people's screens: the owner's till, a buyer's phone and
 * a maker's till. The maker blocks the catalog with a reason, the owner reads it and sends three
 * photos, and the maker looks at them and approves. The buyer's page is reloaded after the block
 * and after the approval to see what the public gets. The steps depend on one another, since each
 * screen waits for what the previous one has stored.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { makers } from "./makers";
import { openClientAccount } from "./openClientAccount";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { createOwner } from "./signIn";
import { getCatalogPath } from "./storeAddress";

/**
 * The maker types this text, and the owner must later read the same one in the notice.
 */
const REASON = "Un comprador reportó la tienda.";

test("a maker blocks a catalog, looks at the photos that its owner sends, and opens it to buyers again", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("identity-review@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The catalog has to be enabled before the till opens and publishes it.
  await cloud.write("stores", "la-esquina", { catalogEnabled: true });
  const till = await openTill(owner);
  await publishCatalog(till);
  const buyer = await (await openDevice(PHONE)).newPage();
  const product = buyer.getByRole("link", { name: /Aguacate/ }).first();
  await buyer.goto(getCatalogPath(owner));
  // Seeing the product first shows that the catalog was open, so the message after the block must
  // come from the block.
  await product.waitFor();

  // The maker's account must exist before a till can be opened with it.
  await createOwner(makers.review.email);
  const maker = await openTill(makers.review);
  const account = await openClientAccount(maker, owner.email);
  await account.getByRole("button", { name: "Bloquear y pedir ID" }).click();
  const block = maker.getByRole("dialog", { name: "Bloquear catalogo publico" });
  await block.getByLabel("Motivo").fill(REASON);
  await block.getByRole("button", { name: "Bloquear catalogo" }).click();
  await maker.getByText("Catalogo bloqueado. La tienda vera la solicitud de identificacion.").waitFor();
  // The buyer's page was loaded before the block, so it is loaded again to get the new state.
  await buyer.reload();
  await buyer.getByText("Catalogo no disponible por revision.").waitFor();

  await sendIdentityPhotos(till);
  // The maker's page is not reloaded here, so the owner's photos must change the status on it
  // while it stays open.
  await account.getByText("pending_review").waitFor();
  await account.getByRole("button", { name: "Ver documentos" }).click();
  const documents = maker.getByRole("dialog", { name: "Documentos de verificacion" });
  // The maker's window calls the back of the card "Cedula posterior", while the owner's form calls
  // it "Cedula respaldo". Both lists name the photos in the same order.
  for (const label of ["Cedula frontal", "Cedula posterior", "Foto con cedula"]) {
    const readWidth = () => documents.getByRole("img", { name: label }).evaluate((photo) => photo.clientWidth);
    // An image can be in the page before its file has arrived, so the width is read until the
    // photo really takes up room.
    await expect.poll(readWidth, ONE_STEP).toBeGreaterThan(50);
  }
  await documents.getByRole("button", { name: "Aprobar y habilitar catalogo" }).click();
  await maker.getByText("Catálogo aprobado", { exact: true }).waitFor();
  // Approval alone must bring the catalog back: the owner does not publish it a second time.
  await buyer.reload();
  await product.waitFor();
});

/**
 * Expects the till to be open already, as the notice must appear without a reload. It covers the
 * page and has to be closed before the settings can be reached.
 */
async function sendIdentityPhotos(till: Page): Promise<void> {
  const notice = till.getByRole("dialog", { name: "Verificación de catálogo" });
  await notice.getByText(REASON).waitFor();
  await notice.getByRole("button", { name: "Entendido" }).click();
  await till.getByRole("button", { name: "Administración", exact: true }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();
  // A small drawing made in memory serves as all three photos, so the test needs no picture file.
  const buffer = Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="60"><rect width="80" height="60"/></svg>',
  );
  for (const label of ["Cedula frontal", "Cedula respaldo", "Foto con cedula"]) {
    await till.getByLabel(label).setInputFiles({ name: "cedula.svg", mimeType: "image/svg+xml", buffer });
    const adjusting = till.getByRole("dialog", { name: "Ajustar imagen" });
    await adjusting.getByRole("button", { name: "Usar imagen" }).click();
    // The photo is scaled first. Until then, the dialog covers the field for the next one.
    await adjusting.waitFor({ state: "detached" });
  }
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  // The maker looks for the photos next, so this waits until the store has been saved.
  await till.getByText("Tienda actualizada").first().waitFor();
}
