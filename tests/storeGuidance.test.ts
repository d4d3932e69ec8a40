/*
 * Drives the store designer in a desktop browser and checks that its assistant and its publish
 * button tell the owner what is still missing and lead there. Each test opens its own device and
 * follows the same path: there is a gap, a button names it, and pressing that button must select
 * the page with the gap. The field and checkbox locators are looked up anew on each use, so the
 * same locator reads whichever page is selected at that moment.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";

test("an owner is led to what their store lacks, and the list grows shorter", async ({ openDevice }) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?disenador=standard&nueva");
  const assistant = page.getByRole("button", { name: /^Asistente/ });
  const missing = page.getByRole("region", { name: "Asistente" }).getByRole("heading", { level: 3 });
  await assistant.click();
  await expect.poll(() => missing.first().innerText(), ONE_STEP).toBe("Home con titulo SEO entre 20 y 70 caracteres");
  await page.getByRole("button", { name: "Abrir SEO" }).first().click();

  // The title has 33 characters, within the 20 to 70 that the first item of the list asks for. The
  // description comes to 90 characters, 45 taken twice. With both filled in, that item must make
  // way for the next one.
  const title = page.getByLabel("Titulo SEO");
  await title.fill("La Esquina | Mercado de Chapinero");
  await page.getByLabel("Descripcion SEO").fill("Frutas, pan y aseo de la esquina de siempre. ".repeat(2));
  await assistant.click();
  await expect.poll(() => missing.first().innerText(), ONE_STEP).toBe("Hero con titulo claro");
  await assistant.click();

  await page.getByRole("button", { name: "Publicar", exact: true }).click();
  const review = page.getByRole("dialog", { name: "Confirmar publicacion premium" });
  await review.getByRole("button", { name: "SEO revisar: Nosotros" }).click();
  await review.waitFor({ state: "detached" });
  await page.getByRole("heading", { name: "Nosotros" }).first().waitFor();
  // The locator now finds the title of "Nosotros", which is still empty. If the dialog had closed
  // without changing the page, the 33 characters typed above would be read here.
  await expect.poll(() => title.inputValue(), ONE_STEP).toBe("");
});

test("who can't publish because of a hidden page reads why, and is led to that page", async ({ openDevice }) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?disenador=standard");
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  await page.getByRole("navigation", { name: "Herramientas" }).getByRole("button", { name: "Contenido" }).click();
  const pages = page.locator("[data-premium-builder-pages-panel]");
  const isShown = pages.getByRole("checkbox", { name: /^Visible en preview/ });
  await pages.getByRole("button", { name: /^Contacto/ }).click();
  await isShown.uncheck();
  // Moves away from the hidden page, so that the assistant has to lead back to it instead of
  // finding it already selected.
  await pages.getByRole("button", { name: /^Productos/ }).click();
  const publish = page.getByRole("button", { name: "Publicar", exact: true });
  expect(await publish.isDisabled()).toBe(true);
  expect(await publish.getAttribute("title")).toBe("Falta completar: Paginas principales preparadas");

  await page.getByRole("button", { name: /^Asistente/ }).click();
  await page.getByRole("button", { name: "Revisar flujo" }).first().click();
  // An unchecked box proves that "Contacto" is selected again, since that is the page hidden
  // above. Checking it removes the one obstacle, and publishing is possible at once.
  await expect.poll(() => isShown.isChecked(), ONE_STEP).toBe(false);
  await isShown.check();
  await expect.poll(() => publish.isEnabled(), ONE_STEP).toBe(true);
});
