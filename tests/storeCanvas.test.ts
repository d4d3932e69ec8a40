/*
 * Compares the designer's canvas with the shop that buyers open, and checks that presses and keys
 * on the canvas work for the designer. For the comparison, a buyer's window gets exactly the size
 * of the canvas window, and the heights of the sections are measured in both by the same function.
 * The second test changes a title, undoes it from within the canvas and then presses a link there.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";

const OFFICE = { viewport: { width: 1440, height: 900 } };

/**
 * Each style is paired with one screen, so three runs cover all three styles and all three widths.
 */
const SCREENS = [
  { style: "institutional-commerce", screen: "Desktop", width: 1_280 },
  { style: "immersive-commerce", screen: "Tablet", width: 820 },
  { style: "fashion-commerce", screen: "Movil", width: 390 },
];

test("what stands on the designer's canvas is what buyers get, in the window of each device", async ({
  openDevice,
}) => {
  for (const { style, screen, width } of SCREENS) {
    const designer = await (await openDevice(OFFICE)).newPage();
    await designer.goto(`/kit/index.html?disenador=${style}`);
    await designer.getByRole("button", { name: screen, exact: true }).click();
    const canvas = designer.frameLocator("iframe").locator("[data-premium-builder-page-surface]");
    // Starts from the element's own document, so it gives the size of the window in the iframe and
    // not that of the designer.
    const readWindow = () =>
      canvas.evaluate(({ ownerDocument: { defaultView: shown } }) => [shown?.innerWidth, shown?.innerHeight]);
    // The canvas takes a moment to change its width, and its height is read only after that.
    await expect.poll(async () => (await readWindow())[0], ONE_STEP).toBe(width);

    const [, height = 0] = await readWindow();
    const buyer = await (await openDevice({ viewport: { width, height } })).newPage();
    await buyer.goto(`/kit/index.html?tienda=${style}`);
    const shop = buyer.locator("[data-premium-storefront-style]").first();
    await buyer.locator("footer").waitFor();
    const measured = await shop.evaluate(measureSections);
    // Makes sure that there is something to compare, since two empty results would be equal as
    // well.
    expect(Object.keys(measured)).toHaveLength(10);
    // The shop is measured once, after its footer has appeared, and the canvas is read again until
    // it matches.
    await expect.poll(() => canvas.evaluate(measureSections), ONE_STEP).toEqual(measured);
  }
});

/**
 * Measures the heights of the sections. Lists of products are left out, since buyers have other prices in the sample
 * store today.
 */
function measureSections(page: Element): Record<string, number> {
  const parts = [...page.querySelectorAll(".premium-section, header > [data-premium-pinned-bar], footer")];
  const lists = ["builder-section-featuredProducts", "builder-section-catalog"];
  // Keyed by id, or by tag name where there is none. Under the footer's id only the footer element
  // itself counts, so no other part with that id can take its place.
  return Object.fromEntries(
    parts
      .filter(({ id, localName }) => !lists.includes(id) && (id !== "builder-section-footer" || localName === "footer"))
      .map((part) => [part.id || part.localName, Math.round(part.getBoundingClientRect().height)]),
  );
}

test("a press on the canvas leads to what can be changed there, and keys pressed on it are the designer's", async ({
  openDevice,
}) => {
  const page = await (await openDevice(OFFICE)).newPage();
  await page.goto("/kit/index.html?disenador=standard");
  const canvas = page.frameLocator("iframe");
  const title = canvas.getByRole("heading", { level: 1 });
  const written = await title.innerText();
  await title.click();
  await page.getByLabel("Titulo", { exact: true }).fill("Domingo de mercado");
  // A press anywhere else leaves the field.
  await canvas.getByRole("heading", { name: "Preguntas frecuentes" }).click();
  await expect.poll(() => title.innerText(), ONE_STEP).toBe("Domingo de mercado");
  await page.keyboard.press("Control+z");
  await expect.poll(() => title.innerText(), ONE_STEP).toBe(written);

  // On the canvas a link is selected for editing and not followed. The designer's single iframe
  // and the unchanged title show that no other page was opened.
  await canvas.getByRole("link", { name: "Productos", exact: true }).first().click();
  await page.getByText("Editando").waitFor();
  expect(await page.locator("iframe").count()).toBe(1);
  expect(await canvas.getByRole("heading", { level: 1 }).innerText()).toBe(written);
});
