/*
 * Films printed codes into a video file that the browser plays as its camera, and uses them to
 * label and sell two products. The first gets a scanned EAN-13 code, the second a code that the
 * application makes without a network. At the till the ways are swapped: the first code is typed,
 * and the second is scanned from a new film. The browser learns the film's path at launch, so both
 * films use the same file.
 */
import { rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test as browserTest } from "./browserTest";
import { filmCodes, type PrintedCode } from "./cameraFilm";
import { openInventory } from "./inventoryPage";
import { launchBrowser } from "./launchBrowser";
import { createOwner } from "./signIn";

/**
 * The process number keeps test workers that run at the same time from overwriting each other's
 * film.
 */
const film = join(tmpdir(), `quorvi-codes-${process.pid}.y4m`);

/** Uses a browser whose simulated camera shows what was filmed last before it opens. */
const test = browserTest.extend({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      const camera = ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"];
      const args = [...camera, `--use-file-for-fake-video-capture=${film}`];
      const browser = await launchBrowser(args);
      await use(browser);
      await browser.close();
      await rm(film);
    },
    { scope: "worker" },
  ],
});

/**
 * Replaces the film, so it has to finish before the camera is opened for the next scan.
 */
const holdBeforeCamera = async (code: PrintedCode) => writeFile(film, await filmCodes([code]));

test("goods get a code from the camera or one of the store's own, and are sold by both without a network", async ({
  openTill,
}) => {
  await holdBeforeCamera({ text: "7700000000019", format: "EAN13" });
  const page = await openInventory(await openTill(await createOwner("product-codes@quorvi.test")));
  const kite = await beginProduct(page, "Cometa");
  await kite.getByRole("button", { name: "Escanear código" }).click();
  await page.getByRole("button", { name: "Permitir y escanear" }).click();
  const question = page.getByRole("dialog", { name: "Cantidad para este código" });
  // The suggested quantity is the stock of 5 that beginProduct entered.
  expect(await question.getByRole("textbox").inputValue()).toBe("5");
  await question.getByRole("button", { name: "Agregar código" }).click();
  await question.waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Cerrar" }).last().click();
  await kite.getByRole("button", { name: "Guardar producto" }).click();
  // The next product uses a dialog of the same name, so this one must be gone before the form is
  // looked up again.
  await kite.waitFor({ state: "hidden" });

  // The network stays off to the end: the second product is created, labelled and saved on the
  // device, and both are found there by their codes.
  await page.context().setOffline(true);
  const candle = await beginProduct(page, "Vela");
  await candle.getByText("Asignar un codigo interno").click();
  await candle.getByRole("button", { name: "Ver QR" }).click();
  const label = page.getByRole("dialog", { name: "Codigo QR interno" });
  // The caption under the QR code holds its text, which is filmed later as if the label were held
  // before the camera.
  const code = (await label.locator("figcaption").textContent()) ?? "";
  await label.getByRole("button", { name: "Cerrar" }).click();
  await candle.getByRole("button", { name: "Guardar producto" }).click();
  await candle.waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "Ventas", exact: true }).first().click();
  const cart = page.getByRole("list", { name: "Carrito" });
  await page.getByRole("searchbox", { name: "Código" }).fill("7700000000019");
  await page.keyboard.press("Enter");
  await cart.getByText("Cometa").waitFor();
  await holdBeforeCamera({ text: code, format: "QRCode" });
  await page.getByRole("button", { name: "Escanear con la cámara" }).click();
  await cart.getByText("Vela").waitFor();
});

/**
 * Fills in the required fields and leaves the form open and unsaved, so that the caller can add
 * codes before saving.
 */
async function beginProduct(page: Page, name: string) {
  await page.getByRole("button", { name: "Nuevo", exact: true }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  await form.getByLabel("Nombre *").fill(name);
  await form.getByLabel("Costo *").fill("1500");
  await form.getByLabel("Venta *").fill("2800");
  await form.getByLabel("Stock del producto").fill("5");
  return form;
}
