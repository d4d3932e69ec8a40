/*
 * Checks that a guide's picture reaches the clipboard and that the buyer's chat opens, for a plain
 * order and for a custom one. The guide's stored link no longer gives a PDF, so the label has to
 * come from the cloud function, which the test answers itself. The first answer is held back until
 * the test has moved to another page and seen that a second guide cannot be sent meanwhile. Each
 * label has its own colour, and the colour read from the clipboard tells whose guide was copied.
 */
import { PDFDocument, rgb } from "pdf-lib";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("each buyer gets the picture of their own guide in the chat, also when the guide's link has expired", async ({
  openTill,
}) => {
  const owner = await createOwner("guide-sharing@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Both orders share this link, so nothing that it returns could tell the two guides apart.
  const expiredLink = "https://carrier.test/rotulo/1";
  // The second order has customOrder enabled, and the test sends its guide from the page of custom
  // orders instead of the orders page.
  for (const [id, customerName, fields] of [
    ["parcel", "Martín Gómez", { status: "pending_shipping" }],
    ["cake", "José Peñaranda", { status: "pending_shipping", customOrder: { enabled: true, statusId: "created" } }],
  ] as const) {
    await cloud.write("orders", id, {
      id,
      storeId: "la-esquina",
      orderNumber: `QV-${id}`,
      customerName,
      customerPhone: "300 123 4567",
      paymentMethod: "Contra entrega",
      total: 93_000,
      date: "2026-03-05T15:00:00.000Z",
      items: [{ name: "Desayuno sorpresa", price: 93_000, quantity: 1 }],
      shipping: { envios99: { provider: "99envios", guideNumber: `24${id}`, guidePdfUrl: expiredLink } },
      ...fields,
    });
  }

  const page = await openTill(owner, { permissions: ["clipboard-read", "clipboard-write"] });
  // The link answers with status 200 and a web page, so the content alone shows that this is no
  // guide.
  await page
    .context()
    .route(expiredLink, (request) =>
      request.fulfill({ body: "<html>Expired</html>", headers: { "Access-Control-Allow-Origin": "*" } }),
    );
  // The answers must be in place before the first guide is asked for, or the request would go to
  // the cloud.
  const carrier = await answerForCarrier(page);

  await openPage(page, "Pedidos");
  const parcel = page.getByRole("article").filter({ hasText: "Martín Gómez" });
  await parcel.getByRole("button", { name: "Opciones del pedido" }).click();
  await page.getByRole("menuitem", { name: "Enviar guia" }).click();
  await page.getByText("Preparando guía en segundo plano").waitFor();

  await openPage(page, "Estado de encargos");
  await page.getByRole("button", { name: "Opciones del encargo" }).click();
  const sendGuide = page.getByRole("menuitem", { name: "Enviar guia" });
  // The first guide is still being prepared here, because its answer is held back. Until it is
  // done, no second one may start.
  expect(await sendGuide.isDisabled()).toBe(true);
  // Lets the held answer go. Later requests pass without waiting, since the promise stays
  // resolved.
  carrier.deliver();
  await page.getByText("Lista para enviar a Martín Gómez.").waitFor();
  await page.getByText("Guia copiada al portapapeles").waitFor();
  expect(await readCopiedColour(page)).toBe("red");

  await sendGuide.click();
  await page.getByText("Lista para enviar a José Peñaranda.").waitFor();
  // The clipboard still holds the red picture until the new one is copied, so the colour is read
  // repeatedly.
  await expect.poll(() => readCopiedColour(page)).toBe("blue");
  // The stored phone "300 123 4567" loses its spaces and gets 57 in front.
  const chatLink = "https://wa.me/573001234567";
  await page.context().route(chatLink, (request) => request.fulfill({ body: "chat" }));
  const chat = page.context().waitForEvent("page");
  await page.getByRole("button", { name: "Abrir WhatsApp del cliente" }).click();
  await (await chat).waitForURL(chatLink);
  await page.getByText("Lista para enviar a José Peñaranda.").waitFor({ state: "detached" });
});

const openPage = (page: Page, name: string) =>
  page
    .getByRole("complementary")
    .getByRole("button", { name: new RegExp(`^${name}`) })
    .click();

/**
 * Answers the requests for labels instead of the cloud. The first answer waits for the test. Each order's label has a
 * different colour.
 */
async function answerForCarrier(page: Page) {
  // A promise runs its function at once, so the real resolver has replaced this empty one before
  // the object below is returned.
  let deliver = () => {};
  const delivery = new Promise<void>((resolve) => {
    deliver = resolve;
  });
  await page.context().route("**/shippingGetGuidePdf99Envios", async (route) => {
    // The browser may first ask with OPTIONS whether it may send the request. That question has no
    // order in it and goes on to the next handler.
    if (route.request().method() !== "POST") return route.fallback();
    const { orderId } = route.request().postDataJSON().data;
    const document = await PDFDocument.create();
    const colour = orderId === "parcel" ? rgb(1, 0, 0) : rgb(0, 0, 1);
    document.addPage([612, 792]).drawRectangle({ x: 0, y: 0, width: 612, height: 792, color: colour });
    const pdfBase64 = await document.saveAsBase64();
    // The label is ready by now, so after the release just the sending remains.
    await delivery;
    await route.fulfill({ json: { result: { pdfBase64 } }, headers: { "Access-Control-Allow-Origin": "*" } });
  });
  return { deliver };
}

/** Reads the colour in the middle of the copied picture. */
function readCopiedColour(page: Page): Promise<string> {
  // This runs inside the page, which may read the clipboard because the till was opened with that
  // permission.
  return page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const picture = await createImageBitmap((await item?.getType("image/png")) as Blob);
    const pen = new OffscreenCanvas(1, 1).getContext("2d") as OffscreenCanvasRenderingContext2D;
    // Moving the picture back by half its size puts its middle on the single pixel of the canvas.
    // A picture of 612 by 792 is drawn at -306, -396, so the pixel shows its point 306, 396.
    pen.drawImage(picture, -picture.width / 2, -picture.height / 2);
    const [red = 0, , blue = 0] = pen.getImageData(0, 0, 1, 1).data;
    // The pixel is given as red, green, blue and alpha. Comparing two channels still works when
    // scaling has changed the exact values.
    return red > blue ? "red" : "blue";
  });
}
