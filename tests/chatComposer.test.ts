import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test as browserTest, ONE_STEP, PHONE } from "./browserTest";
import { launchBrowser } from "./launchBrowser";

/** Uses a browser whose simulated microphone hears a beep every second. */
const test = browserTest.extend({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      const browser = await launchBrowser(["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"]);
      await use(browser);
      await browser.close();
    },
    { scope: "worker" },
  ],
});

const row = (page: Page, text: string) => page.locator("[data-quorvi-chat-thread-row]").filter({ hasText: text });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const messageBox = (page: Page) => page.getByPlaceholder("Escribe un mensaje...");
const messages = (page: Page) => page.locator("[data-quorvi-chat-message-viewport]");

test("Enter sends at the counter and begins a line on a phone, and only the first letter is raised", async ({
  openDevice,
}) => {
  const counter = await openChat(await openDevice());
  await counter.keyboard.type("hola eva");
  await counter.keyboard.press("Shift+Enter");
  await counter.keyboard.type("ya voy");
  expect(await messageBox(counter).inputValue()).toBe("Hola eva\nya voy");
  await counter.keyboard.press("Enter");
  await messages(counter).getByText("Hola eva\nya voy").waitFor();
  expect(await messageBox(counter).inputValue()).toBe("");

  const phone = await openChat(await openDevice(PHONE));
  await messageBox(phone).tap();
  await phone.keyboard.type("listo");
  await phone.keyboard.press("Enter");
  await phone.keyboard.type("gracias");
  await button(phone, "Enviar").tap();
  await messages(phone).getByText("Listo\ngracias").waitFor();
  expect(await messageBox(phone).evaluate((box) => box === document.activeElement)).toBe(true);
});

test("a phone's photo is shrunk until it fits, and a document that doesn't never enters the conversation", async ({
  openDevice,
}) => {
  const page = await openChat(await openDevice(PHONE));
  await button(page, "Adjuntar").tap();
  const photo = { name: "foto.jpg", mimeType: "image/jpeg", buffer: await takePhoto(page) };
  expect(photo.buffer.length).toBeGreaterThan(1_000_000);
  const photos = messages(page).locator("img");
  const count = await photos.count();
  await page.getByLabel("Foto", { exact: true }).setInputFiles(photo);
  const sent = photos.nth(count);
  const { length, width } = await sent.evaluate((image: HTMLImageElement) =>
    image.decode().then(() => ({ length: image.src.length, width: image.naturalWidth })),
  );
  expect(length).toBeLessThan(51 * 1_024);
  expect(width).toBeGreaterThan(400);

  const scan = { name: "contrato.pdf", mimeType: "application/pdf", buffer: Buffer.alloc(2_000_000) };
  await page.getByLabel("Doc", { exact: true }).setInputFiles(scan);
  await page.getByText(/^El documento es muy pesado: en el chat caben hasta \d+ KB$/).waitFor();
  expect(await messages(page).getByText("contrato.pdf").count()).toBe(0);
});

test("whoever leaves while recording is no longer heard, and finds the note where it was begun", async ({
  openDevice,
}) => {
  const device = await openDevice();
  await device.addInitScript(() => {
    const listen = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const microphone = await listen(wanted);
      Object.assign(window, { isHeard: () => microphone.getTracks().some(({ readyState }) => readyState === "live") });
      return microphone;
    };
  });
  const page = await openChat(device);
  const isHeard = () => page.evaluate("isHeard()");
  await button(page, "Grabar nota de voz").click();
  await page.getByText(/Grabando\.\.\. 0:(?!00|01)/).waitFor();
  expect(await isHeard()).toBe(true);
  await row(page, "José Peña").click();
  await messageBox(page).waitFor();
  await expect.poll(isHeard).toBe(false);
  await row(page, "Eva Ríos").click();
  await page.getByText(/^Nota de voz \d:\d\d$/).waitFor();
  await button(page, "Enviar nota de voz").click();
  const sound = messages(page).locator("audio");
  await sound.waitFor({ state: "attached" });
  expect(await sound.getAttribute("src")).toMatch(/^data:audio\/webm;codecs=opus;base64,/);
  await expect.poll(() => sound.evaluate((player: HTMLAudioElement) => player.duration), ONE_STEP).toBeGreaterThan(1);

  await button(page, "Grabar nota de voz").click();
  await page.getByText(/Grabando\.\.\. 0:(?!00)/).waitFor();
  await button(page, "Descartar nota de voz").click();
  await messageBox(page).waitFor();
  await expect.poll(isHeard).toBe(false);
  expect(await sound.count()).toBe(1);
});

async function openChat(device: { newPage(): Promise<Page> }): Promise<Page> {
  const page = await device.newPage();
  await page.goto("/kit/index.html?chat");
  await row(page, "Eva Ríos").click();
  await messageBox(page).waitFor();
  return page;
}

/** Draws a photo of twelve megapixels with as many details as a shop's shelf. */
async function takePhoto(page: Page): Promise<Buffer> {
  const base64 = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4_000, 3_000);
    const pen = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
    for (let count = 0; count < 20_000; count++) {
      pen.fillStyle = `hsl(${count % 360} 70% ${30 + (count % 50)}%)`;
      pen.fillRect(Math.random() * 4_000, Math.random() * 3_000, 90, 40);
    }
    const photo = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.95 });
    const reader = new FileReader();
    reader.readAsDataURL(photo);
    await new Promise((resolve) => {
      reader.onload = resolve;
    });
    return String(reader.result).split(",")[1] ?? "";
  });
  return Buffer.from(base64, "base64");
}
