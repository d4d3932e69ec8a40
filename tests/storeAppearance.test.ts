/*
 * Checks how changes to a store's appearance spread, and that unsaved settings survive a detour.
 * One page saves a logo, a colour and a text size, and a second page of the same owner shows which
 * of them arrive. The stored record and the styles computed in each page are compared, since the
 * colour of the catalog is kept apart from the store's own.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a new logo reaches the store's other devices, and a new colour the catalog alone", async ({ openTill }) => {
  const owner = await createOwner("store-appearance@quorvi.test");
  const [page, other] = [await openTill(owner), await openTill(owner)];
  await openAppearance(page);

  await page.getByLabel("Subir logo").setInputFiles({
    name: "logo.png",
    mimeType: "image/png",
    buffer: Buffer.from(await page.evaluate(drawLogo), "base64"),
  });
  const editor = page.getByRole("dialog", { name: "Ajustar logo" });
  await editor.getByRole("button", { name: "Usar logo" }).click();
  await page.getByLabel("Código del color principal").fill("#7c2d12");
  await page.getByRole("radio", { name: "Maximo" }).click();
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByRole("button", { name: "Aplicar al catalogo" }).click();
  await page.getByText("Color aplicado al catalogo.").waitFor();

  // The logo shows that the saved changes have reached this page, so its look is read only after
  // that.
  await other.getByRole("complementary").getByAltText("Logo", { exact: true }).waitFor();
  const [store] = await (await openOwnerCloud(owner)).list("stores");
  // Applying the colour to the catalog changes the accent alone, and the store's primary colour
  // stays as it was.
  expect(store).toMatchObject({ catalogAccentColor: "#7c2d12", primaryColor: "#0f766e" });
  await expect.poll(() => readLook(other)).toEqual({ color: "#0f766e", textScale: "1.08" });

  await page.reload();
  await page.getByRole("complementary").getByAltText("Logo", { exact: true }).waitFor();
  // The device on which the choices were made keeps both after a reload, with a text scale of
  // 1.12, while the other stays at 1.08.
  await expect.poll(() => readLook(page)).toEqual({ color: "#7c2d12", textScale: "1.12" });
});

test("the bottom bar is arranged where it can be seen, and the settings keep what was typed", async ({ openTill }) => {
  const page = await openTill(await createOwner("arranged-bar@quorvi.test"), PHONE);
  await openAppearance(page);
  await page.getByLabel("Dirección").fill("Carrera 7 # 12-30");
  await page.getByRole("button", { name: "Cambiar accesos de la barra inferior" }).tap();
  await page.getByRole("button", { name: "Arrastrar Finanzas" }).waitFor();
  // Going back must close only the arranging of the bar. The wait makes sure that it is gone
  // before the settings are opened again.
  await page.goBack();
  await page.getByRole("button", { name: "Arrastrar Finanzas" }).waitFor({ state: "detached" });
  // The name of the button includes the notice of pending changes, so finding it also proves that
  // the address still counts as unsaved.
  await page.getByRole("button", { name: "Configuración de tienda Hay cambios pendientes por guardar." }).tap();
  expect(await page.getByLabel("Dirección").inputValue()).toBe("Carrera 7 # 12-30");
});

async function openAppearance(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
}

/**
 * Custom properties come back as text, which is why the scales are compared as strings.
 */
const readLook = (page: Page) =>
  page.locator(".quorvi-app-shell").evaluate((shell) => ({
    color: getComputedStyle(shell).getPropertyValue("--store-primary-color"),
    textScale: getComputedStyle(shell).getPropertyValue("--quorvi-text-scale"),
  }));

/** Runs in the page. Returns a black circle on a transparent background, as base64. */
function drawLogo(): string {
  const canvas = document.createElement("canvas");
  const pen = canvas.getContext("2d");
  // A canvas measures 300 by 150 by default, so this is its centre, with 15 pixels free above and
  // below. An angle of 7 is more than a full turn of about 6.28, which closes the circle.
  pen?.arc(150, 75, 60, 0, 7);
  pen?.fill();
  // Only what follows the comma of the data URL is base64.
  return canvas.toDataURL().split(",")[1] ?? "";
}
