/*
 * Lets a real browser scan codes from a film that stands in for its camera. The browser fixture is
 * replaced by one that makes the film, starts the browser with it and clears up after the tests.
 * The test then opens the scanner's kit page and checks both the codes that were read and the
 * places that the page made requests to.
 */
import { rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, inject } from "vitest";
import { test as browserTest, ONE_STEP } from "./browserTest";
import { filmCodes, type PrintedCode } from "./cameraFilm";
import { launchBrowser } from "./launchBrowser";

const ACCESS_LINK = "https://tienda.example/acceso/K7M9Q2";
const COFFEE = "7701234567897";
const CODES: PrintedCode[] = [
  { text: ACCESS_LINK, format: "QRCode" },
  { text: COFFEE, format: "EAN13" },
];

/** Uses a browser whose simulated camera shows a QR code and a barcode by turns. */
const test = browserTest.extend({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      // The process number keeps workers that run at the same time from sharing a film.
      const film = join(tmpdir(), `quorvi-camera-${process.pid}.y4m`);
      // The film has to be complete before the browser starts, since its path is among the launch
      // arguments.
      await writeFile(film, await filmCodes(CODES));
      const camera = ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"];
      const args = [...camera, `--use-file-for-fake-video-capture=${film}`];
      const browser = await launchBrowser(args);
      await use(browser);
      await browser.close();
      // Removed after the browser has closed, as the browser plays from it until then.
      await rm(film);
    },
    { scope: "worker" },
  ],
});

test("the camera reads a QR code and a bar code, with nothing from other sites", async ({ openDevice }) => {
  const page = await (await openDevice()).newPage();
  const hosts = new Set<string>();
  // Listens before the page is opened, so that the requests of the first load count too.
  page.on("request", (request) => hosts.add(new URL(request.url()).origin));
  await page.goto("/kit/index.html?only=Scanners");
  await page.getByRole("button", { name: "Varios códigos" }).click();
  await page.getByRole("button", { name: "Permitir y escanear" }).click();
  // A set, because the order in which the codes are read doesn't matter.
  const readCodes = async () =>
    new Set((await page.getByLabel("Códigos leídos", { exact: true }).textContent())?.split(", "));
  await expect.poll(readCodes, ONE_STEP).toEqual(new Set([ACCESS_LINK, COFFEE]));
  expect([...hosts]).toEqual([inject("siteUrl")]);
});
