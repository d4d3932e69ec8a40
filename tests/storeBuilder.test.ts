/*
 * Drives the store designer on a wide screen, without a backend, and checks that its fields, its
 * canvas and its history stay in step. The canvas is a page of its own in an iframe, so the tests
 * look into it separately from the controls around it. Most steps change the main title, whose
 * text then shows whether a change was applied, undone or kept. Each test opens a new device and
 * so starts from the same design.
 */
import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";

const COMPUTER = { viewport: { width: 1440, height: 900 } };

test("the owner clicks what they want to change, sees it on each screen, and takes it back step by step", async ({
  openDevice,
}) => {
  const page = await openDesigner(await openDevice(COMPUTER));
  const cover = canvasOf(page).getByRole("heading", { level: 1 });
  // Kept from before the first change, since undoing has to bring back exactly this text.
  const written = await cover.innerText();
  await cover.click();
  await page.getByText("Editando").waitFor();
  const title = page.getByLabel("Titulo", { exact: true });
  expect(await title.inputValue()).toBe(written);
  await title.fill("Domingo de mercado");
  await expect.poll(() => cover.innerText()).toBe("Domingo de mercado");

  await page.getByRole("button", { name: "Movil", exact: true }).first().click();
  await expect
    .poll(() =>
      canvasOf(page)
        .locator("html")
        .evaluate(() => innerWidth),
    )
    .toBe(390);
  // The title typed on the wide screen must also stand on the narrow one, as both show the same
  // draft.
  expect(await cover.innerText()).toBe("Domingo de mercado");

  // The designer also reacts to keys that are pressed in the page on its canvas.
  await cover.click();
  await page.keyboard.press("Control+z");
  await expect.poll(() => cover.innerText()).toBe(written);
  await page.keyboard.press("Control+Shift+z");
  await expect.poll(() => cover.innerText()).toBe("Domingo de mercado");
});

test("what is added to the page comes into sight there, with its fields beside it", async ({ openDevice }) => {
  const page = await openDesigner(await openDevice(COMPUTER));
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  await page.getByRole("button", { name: "Insertar", exact: true }).click();
  await page.locator("[data-premium-builder-insert-item=text]").click();
  // No section is selected by hand here: the field beside the canvas must already belong to the
  // text that was just inserted.
  const title = page.getByLabel("Titulo", { exact: true });
  await title.fill("Abierto los domingos");
  const added = canvasOf(page).getByRole("heading", { name: "Abierto los domingos" });
  // The position counts from the top of the canvas window, so a heading that is still below its
  // lower edge has a top of at least innerHeight.
  await expect.poll(() => added.evaluate((heading) => heading.getBoundingClientRect().top < innerHeight)).toBe(true);
});

test("a press anywhere on its row selects a section, which stays in sight on every screen", async ({ openDevice }) => {
  const page = await openDesigner(await openDevice(COMPUTER));
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  await page.getByRole("button", { name: "Secciones", exact: true }).click();
  const row = page.locator("[data-premium-builder-layer=faq]");
  const { width = 0 } = (await row.boundingBox()) ?? {};
  // Presses 20 pixels from the right edge, so in a row 300 pixels wide at 280, to show that the
  // row reacts away from its start too.
  await row.click({ position: { x: width - 20, y: 20 } });
  await expect.poll(() => row.getAttribute("aria-selected")).toBe("true");
  const section = canvasOf(page).locator("#builder-section-faq");
  // Holds the height from the previous reading, across all the polls of this test.
  let pageHeight = 0;
  /** Returns the width of the screen on which the section is in sight, once the page no longer changes its height. */
  const findSeenWidth = async () => {
    const { isSeen, width, height } = await section.evaluate((element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return { isSeen: top < innerHeight && bottom > 0, width: innerWidth, height: document.body.scrollHeight };
    });
    // Two readings in a row must agree. With heights of 4000, 4200 and 4200, only the third gives
    // the width, and the very first reading never does, since it is compared with 0.
    const isStill = height === pageHeight;
    pageHeight = height;
    // Gives false until the page is still and the section in sight, so a poll for a width goes on
    // until both hold.
    return isStill && isSeen && width;
  };
  // Leaves the page time to move between two readings. Readings in quick succession could agree
  // while it is still changing.
  const settled = { interval: 200 };
  // This is the width of the window inside the canvas, not of the browser window, which is 1440
  // wide.
  await expect.poll(findSeenWidth, settled).toBe(1280);
  await page.getByRole("button", { name: "Movil", exact: true }).first().click();
  await expect.poll(findSeenWidth, settled).toBe(390);
  await page.getByRole("button", { name: "Desktop", exact: true }).first().click();
  await expect.poll(findSeenWidth, settled).toBe(1280);
});

test("while a photo is framed, the keys and back belong to its window, and the design stays", async ({
  openDevice,
}) => {
  const page = await openDesigner(await openDevice(COMPUTER));
  await canvasOf(page).getByRole("heading", { level: 1 }).click();
  await page.getByLabel("Titulo", { exact: true }).fill("Domingo de mercado");
  await page.getByRole("button", { name: "Recortar y componer" }).click();
  const studio = page.getByRole("dialog", { name: "Editor profesional de imagen" });
  const zoom = studio.getByRole("slider").first();
  const before = await zoom.inputValue();
  await zoom.press("ArrowRight");
  await expect.poll(() => zoom.inputValue()).not.toBe(before);
  // The only step in this window was the zoom, so the first undo takes it back.
  await page.keyboard.press("Control+z");
  await expect.poll(() => zoom.inputValue()).toBe(before);
  // Nothing is left to undo in the window now. This press must not reach the design behind it,
  // where it would take back the title.
  await page.keyboard.press("Control+z");
  // Back closes the window of the photo and leaves the designer open.
  await page.goBack();
  await studio.waitFor({ state: "detached" });
  expect(await page.getByLabel("Titulo", { exact: true }).inputValue()).toBe("Domingo de mercado");
});

test("a window that becomes narrow says what is still to do, and a wide one goes on with the same draft", async ({
  openDevice,
}) => {
  const page = await openDesigner(await openDevice(COMPUTER));
  await page.getByLabel("Titulo hero").fill("Domingo de mercado");
  await page.setViewportSize({ width: 800, height: 900 });
  await page.getByText("El disenador profesional se usa desde computador").waitFor();
  expect(await page.getByText("Listo para publicar").count()).toBe(1);
  await page.setViewportSize(COMPUTER.viewport);
  await expect.poll(() => page.getByLabel("Titulo hero").inputValue()).toBe("Domingo de mercado");
  // Undoing still works after the window was narrow, so the history has survived along with the
  // draft.
  await page.getByRole("button", { name: "Deshacer" }).click();
  await expect.poll(() => page.getByLabel("Titulo hero").inputValue()).not.toBe("Domingo de mercado");
});

/** Opens the designer without a backend, as it is when somebody opens it for the first time. */
async function openDesigner(device: BrowserContext): Promise<Page> {
  const page = await device.newPage();
  await page.goto("/kit/index.html?disenador=standard");
  // The heading is inside the iframe, so waiting for it makes sure that the canvas is drawn and
  // not just the controls around it.
  await canvasOf(page).getByRole("heading", { level: 1 }).waitFor();
  return page;
}

/**
 * The frame is looked up anew at each use, so a locator made from it stays valid if the iframe is
 * replaced.
 */
const canvasOf = (page: Page) => page.frameLocator("[data-premium-builder-canvas] iframe");
