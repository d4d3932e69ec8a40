/*
 * The test makes a quotation at the till, copies it, and then examines the picture on the
 * clipboard instead of trusting the message. The examination runs inside the page, which has been
 * given the clipboard permissions.
 */
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner } from "./signIn";

test("a quotation is pasted into the customer's chat as a picture", async ({ openTill }) => {
  const owner = await createOwner("quotation@quorvi.test");
  const page = await openTill(owner, { permissions: ["clipboard-read", "clipboard-write"] });
  await page.getByRole("button", { name: /^Agregar Arroz 500 g/ }).click();
  await page.getByRole("button", { name: "Cotizar" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Copiar" }).click();
  await page.getByText("Imagen copiada al portapapeles").waitFor();
  const { width, height, inkedRows } = await page.evaluate(readCopiedPicture);
  // The width is fixed, but the height only has a lower bound.
  expect({ width, isTall: height > 400 }).toEqual({ width: 900, isTall: true });
  // Enough rows for the customer, the article, the amounts and the total.
  expect(inkedRows).toBeGreaterThan(100);
});

/** Reads the copied picture, and counts the rows with something dark in them, such as text. */
async function readCopiedPicture() {
  // This function is sent to the page, so it can use the browser's globals but nothing from this
  // module.
  const [copied] = await navigator.clipboard.read();
  // An empty Blob can't be decoded, so a missing picture fails the test here.
  const picture = await createImageBitmap((await copied?.getType("image/png")) ?? new Blob());
  const { width, height } = picture;
  const pen = new OffscreenCanvas(width, height).getContext("2d");
  pen?.drawImage(picture, 0, 0);
  const rows = Array.from({ length: height }, (_, row) => pen?.getImageData(0, row, width, 1).data ?? []);
  // Each pixel has four values: red, green, blue and alpha. index % 4 < 3 skips alpha. One colour
  // below 60 is enough: 40, 255, 255 counts as dark, 255, 255, 255 doesn't.
  const isInked = (row: ArrayLike<number>) => Array.from(row).some((value, index) => index % 4 < 3 && value < 60);
  return { width, height, inkedRows: rows.filter(isInked).length };
}
