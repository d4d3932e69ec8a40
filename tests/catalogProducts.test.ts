/*
 * Checks that a phone copes with a list of 5,000 products: how much of it is drawn, how the search
 * field behaves while typing, and what a tap does when a menu is open. The kit page reports the
 * opened product in its `output`, which lets the test tell a tap that opened something from one
 * that didn't.
 */
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openKit } from "./kitPage";

test("a buyer looks through 5,000 products on a phone", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "CatalogProducts");
  const opened = page.locator("output");
  await page.getByRole("radio", { name: "5.000 productos" }).tap();
  await page.getByRole("link", { name: "Café de origen" }).first().waitFor();
  // Far fewer cards than products may exist at a time, so the list has to be drawn in part.
  expect(await page.getByRole("article").count()).toBeLessThan(60);

  const search = page.getByRole("searchbox");
  await search.pressSequentially("chocolte 4999");
  await page.getByText("0 resultado(s)").waitFor();
  // Correcting a letter in the middle must not move the cursor.
  for (let step = 0; step < "te 4999".length; step++) await search.press("ArrowLeft");
  // Seven steps back from the end put the cursor between "chocol" and "te 4999". If it jumped to
  // the end after a key, the field would read "chocolte 4999a".
  await search.pressSequentially("a");
  expect(await search.inputValue()).toBe("chocolate 4999");
  await page.getByText("1 resultado(s)").waitFor();
  await page.getByRole("link", { name: "Chocolate de mesa 4999" }).tap();
  await opened.getByText("Abierto: Chocolate de mesa 4999").waitFor();

  await page.getByRole("radio", { name: "Revista" }).tap();
  await page.getByRole("button", { name: "Relevancia" }).tap();
  const product = page.getByRole("button", { name: /^Ver Morral escolar/ }).first();
  // The press that closes a menu does nothing else.
  await product.tap();
  await page.locator("#editorial-sort-menu").waitFor({ state: "detached" });
  // Still the product opened earlier, so the first tap on the bag closed the menu and opened
  // nothing.
  expect(await opened.innerText()).toBe("Abierto: Chocolate de mesa 4999");
  await product.tap();
  await opened.getByText(/^Abierto: Morral escolar/).waitFor();

  // Turns off scroll anchoring, which browsers on iPhones don't have.
  await page.addStyleTag({ content: "* { overflow-anchor: none !important; }" });
  await search.evaluate((field) => field.scrollIntoView({ block: "center" }));
  const readTop = async () => (await search.boundingBox())?.y ?? 0;
  const top = await readTop();
  // This letter starts a search, which removes the promotions from the page. The field must stay
  // within 2 pixels of its place: 300 may become 301.5, but not 302.
  await search.press("m");
  await page.locator("[data-public-promotion-products-rail]").waitFor({ state: "detached" });
  expect(Math.abs((await readTop()) - top)).toBeLessThan(2);
});
