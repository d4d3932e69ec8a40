/*
 * Checks a store's QR poster by using it: the copied picture is decoded, the printed window is
 * opened, and changed settings are looked up in the cloud and on a second till. The order is
 * deliberate, since copying and printing come first and must leave nothing stored, and only then
 * are colour and phone changed. `scanCopiedPicture` fetches the PNG from the page's clipboard and
 * decodes it in Node, outside the browser.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { prepareZXingModule, readBarcodes } from "zxing-wasm/reader";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a store's poster leads to its catalog, logo and all, and looks the same on its other devices", async ({
  openTill,
}) => {
  const owner = await createOwner("catalog-poster@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The name contains something that looks like markup, and the title of the print window must
  // show it literally.
  await cloud.write("stores", "la-esquina", { name: "La Esquina <i>", catalogEnabled: true, customLogo: LOGO });
  // Reading the clipboard needs a permission, and nobody is there to answer the browser's
  // question.
  const page = await openTill(owner, { permissions: ["clipboard-read", "clipboard-write"] });
  const readKept = async () => (await cloud.list("stores"))[0]?.catalogQrSettings;

  await page.getByRole("button", { name: "Catálogo" }).click();
  await page.getByRole("button", { name: "Ver QR" }).click();
  const poster = page.getByRole("dialog", { name: "QR del catálogo" });
  await poster.getByRole("button", { name: "Copiar" }).click();
  await poster.getByText("QR copiado como imagen PNG.").waitFor();
  const address = await page.getByText(/^https:.*\/catalogo\/la-esquina/).textContent();
  // Comparing with a list of one requires exactly one readable code, in spite of the logo.
  expect(await scanCopiedPicture(page)).toEqual([address]);

  const printed = page.waitForEvent("popup");
  await poster.getByRole("button", { name: "Imprimir" }).click();
  const paper = await printed;
  await paper.getByAltText("Código QR").waitFor();
  expect(await paper.title()).toBe("QR · La Esquina <i>");
  await paper.close();
  // Nothing is stored before somebody changes something.
  expect(await readKept()).toBeUndefined();

  const colour = poster.getByLabel("Código: Color del codigo QR");
  await colour.clear();
  // Typed key by key, so the field passes through unfinished colours such as "#7c2" before it
  // holds the one to be stored.
  await colour.pressSequentially("#7c2d12");
  await poster.getByText("Agregar teléfono").click();
  await poster.getByLabel("Teléfono", { exact: true }).pressSequentially("300 123 4567");
  // Leaving the dialog is enough; no button for saving is pressed before the cloud is checked.
  await poster.getByRole("button", { name: "Salir" }).click();
  const changed = { qrColor: "#7c2d12", phoneEnabled: true, phoneText: "300 123 4567", displayName: "" };
  await expect.poll(readKept, ONE_STEP).toMatchObject(changed);

  const other = await openTill(owner);
  await other.getByRole("button", { name: "Catálogo" }).click();
  await other.getByRole("button", { name: "Ver QR" }).click();
  await expect.poll(() => other.getByLabel("Teléfono", { exact: true }).inputValue()).toBe("300 123 4567");
});

/**
 * Declared after the test that uses it, which works because the test's function runs once the
 * whole module is loaded.
 */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><circle cx="45" cy="45" r="45" fill="red"/></svg>`;
const LOGO = `data:image/svg+xml,${encodeURIComponent(drawing)}`;

async function scanCopiedPicture(page: Page): Promise<string[]> {
  // The decoder gets its WebAssembly as bytes from the installed package, so it has nothing to
  // download. This has to happen before the first `readBarcodes`. Copying into a new `Uint8Array`
  // gives a buffer that holds the file and nothing else, whereas a Node buffer may share a larger
  // one.
  const reader = createRequire(import.meta.url).resolve("zxing-wasm/reader/zxing_reader.wasm");
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(reader)).buffer } });
  const bytes = await page.evaluate(async () => {
    const [copied] = await navigator.clipboard.read();
    const picture = await copied?.getType("image/png");
    // A blob can't leave the page, so its bytes travel as a list of numbers.
    return [...new Uint8Array((await picture?.arrayBuffer()) ?? [])];
  });
  const codes = await readBarcodes(new Uint8Array(bytes), { formats: ["QRCode"] });
  return codes.map(({ text }) => text);
}
