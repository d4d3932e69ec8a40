/*
 * Checks the text editor in a real browser, once inside the product form and once by itself. The
 * first test writes, links, pastes, undoes and saves, then opens the product again to compare what
 * was stored. The second follows the format at the caret and compares the exact HTML handed to the
 * page. Text is typed wherever the focus is, so both also depend on the tools giving the focus
 * back.
 */
import type { Locator } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { editProduct, openInventory } from "./inventoryPage";
import { openKit } from "./kitPage";
import { createOwner } from "./signIn";

const TITLE = "Características / descripción";

// Runs once for each entry. The screen's name is part of the address, so each run has its own
// owner.
test.for([
  { screen: "phone", device: PHONE },
  { screen: "counter", device: undefined },
])("a description is written, set off and saved on a $screen", async ({ screen, device }, { openTill }) => {
  const owner = await createOwner(`description-${screen}@quorvi.test`);
  const page = await openInventory(await openTill(owner, device));
  const form = await editProduct(page, "Aceite de girasol 900 ml");
  const text = await openDescription(form);
  // A run with a device uses touch, the other one the mouse.
  const press = (name: string) => {
    const button = form.getByRole("button", { name, exact: true });
    return device ? button.tap() : button.click();
  };
  const type = (typed: string) => page.keyboard.insertText(typed);

  await text.click();
  await type("Aceite ");
  await press("Negrilla");
  // The browser tells of a new selection a moment later.
  await form.getByRole("button", { name: "Negrilla", pressed: true }).waitFor();
  await type("prensado en frío");
  await press("Negrilla");
  await type(". Mira la ");

  await press("Enlace");
  await form.getByLabel("Texto visible").fill("receta");
  const address = form.getByLabel("Dirección del enlace");
  await address.fill("mailto:ana@tienda.com");
  await address.press("Enter");
  await form.getByText("Escribe una dirección web").waitFor();
  await address.fill("tienda.com/receta");
  await address.press("Enter");
  await address.waitFor({ state: "detached" });

  await page.keyboard.press("Enter");
  await press("Checklist");
  await type("Sin sal");
  // If the HTML went in as it is, the broken image would run its script and set hasRun. Only the
  // words may arrive, and a single undo has to take them all back.
  await paste(text, { html: '<b>y barato</b><img src="x" onerror="window.hasRun = true">', plain: " y barato" });
  await expect.poll(() => text.locator("li").textContent()).toBe("Sin sal y barato");
  await page.keyboard.press("Control+z");
  await expect.poll(() => text.locator("li").textContent()).toBe("Sin sal");

  await type(" ni azúcar");
  await press("Guardar producto");
  await form.waitFor({ state: "hidden" });
  const stored = await openDescription(await editProduct(page, "Aceite de girasol 900 ml"));
  await expect.poll(() => readLines(stored)).toEqual(["Aceite prensado en frío. Mira la receta", "Sin sal ni azúcar"]);
  // The browser reports bold as "700", whichever element or style brings it about.
  expect(await stored.getByText("prensado en frío").evaluate((bold) => getComputedStyle(bold).fontWeight)).toBe("700");
  expect(await stored.getByRole("link", { name: "receta" }).getAttribute("href")).toBe("https://tienda.com/receta");
  expect(await stored.locator("ul.quorvi-checklist li").count()).toBe(1);
  expect(await page.evaluate(() => "hasRun" in window)).toBe(false);
});

test("what is chosen at the caret counts for what is typed next, until the format is cleared", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice(), "RichTexts");
  const section = page.getByRole("region", { name: "Textos con formato" });
  const text = section.getByRole("textbox", { name: "Texto con formato" });
  const press = (tool: string) => section.getByRole("button", { name: tool, exact: true }).click();
  const choose = async (tool: string, option: string) => {
    await press(tool);
    await page.getByRole("menuitemradio", { name: option }).click();
  };
  await text.fill("");
  await press("Negrilla");
  await choose("Cambiar color del texto", "Aplicar color #ef4444");
  await choose("Fuente", "Lora");
  await choose("Tamaño de texto", "Título");
  await page.keyboard.insertText("Pan");
  // Centring between two pieces of text must not end the chosen format, so "Pan" and "ela" have to
  // share one span.
  await press("Centrar");
  await page.keyboard.insertText("ela");
  await press("Limpiar formato");
  await page.keyboard.insertText("!");

  // Meanwhile, the colour picker's own fields have the focus.
  await press("Cambiar color del texto");
  await page.getByRole("button", { name: "Elegir Color del texto" }).click();
  await page.getByLabel("Codigo hexadecimal").fill("#0f766e");
  await page.getByRole("button", { name: "Listo", exact: true }).click();
  await page.keyboard.insertText("?");

  // The result is compared as a string, so the order of these properties counts too.
  const look = "color: #ef4444; font-weight: bold; font-family: Lora, Georgia, serif; font-size: 28px";
  const html = `<span style="${look}">Panela</span>!<span style="color: #0f766e">?</span>`;
  const expectStored = (stored: string) =>
    expect
      .poll(() => section.getByLabel("Se guarda").textContent())
      .toBe(`<p style="text-align: center">${stored}</p>`);
  await expectStored(html);

  await page.keyboard.press("Control+a");
  await page.keyboard.press("Backspace");
  await page.keyboard.insertText("Pn");
  await page.keyboard.press("ArrowLeft");
  // Waits until the page has received the text, as only then could its return move the cursor. A
  // cursor that jumped to the end would give "Pna".
  await expectStored("Pn");
  // The text that the page passes back must not move the cursor.
  await page.keyboard.insertText("a");
  await expectStored("Pan");
});

async function openDescription(form: Locator): Promise<Locator> {
  await form.getByRole("button", { name: TITLE }).click();
  return form.getByRole("textbox", { name: TITLE });
}

/** Pastes without the real clipboard, which all browsers on a machine share. */
function paste(text: Locator, { html, plain }: { html: string; plain: string }): Promise<void> {
  // Runs in the page, where DataTransfer exists, so both texts are handed over as an argument. A
  // scripted paste event inserts nothing by itself; what appears is the editor's work.
  return text.evaluate(
    (element, [html, plain]) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData("text/html", html);
      clipboardData.setData("text/plain", plain);
      element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
    },
    [html, plain] as const,
  );
}

async function readLines(text: Locator): Promise<string[]> {
  // Editors may store spaces as non-breaking ones, which would make equal lines differ. Blank
  // lines are left out.
  const lines = (await text.innerText()).replaceAll("\u00a0", " ").split("\n");
  return lines.filter((line) => line.trim());
}
