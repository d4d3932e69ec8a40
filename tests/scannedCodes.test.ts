import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { editProduct, openInventory } from "./inventoryPage";
import { createOwner, signIn } from "./signIn";

test("a reader at the counter sells by code, and finds a product for a code that nobody knows", async ({ page }) => {
  await signIn(page, await createOwner("reader@quorvi.test"));
  const cart = page.getByRole("list", { name: "Carrito" });
  const scan = (code: string) => typeLikeReader(page, code);
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();

  await scan("9521003000015");
  await cart.getByText("Aceite de girasol 900 ml").waitFor();
  expect(await page.getByRole("button", { name: "Recibido / devuelta" }).textContent()).toContain("Abrir");

  await scan("NUEVO-1");
  const question = page.getByRole("dialog", { name: "Producto no encontrado" });
  await question.getByLabel("Asociar a producto existente").fill("agua 600");
  await question.getByRole("button", { name: /^Agua 600 ml/ }).click();
  await question.getByRole("button", { name: "Guardar" }).click();
  await cart.getByText("Código: NUEVO-1").waitFor();
  await question.waitFor({ state: "detached" });
  expect(await page.getByRole("searchbox", { name: "Buscar producto" }).inputValue()).toBe("");

  await page.getByRole("button", { name: "Registro manual" }).click();
  const manual = page.getByRole("dialog", { name: "Registro manual" });
  await manual.getByLabel("Nombre del ítem").fill("empaque de regalo");
  await manual.getByLabel("Venta", { exact: true }).fill("3000");
  await page.keyboard.press("Enter");
  await expect.poll(() => cart.getByRole("listitem").last().textContent()).toContain("Empaque De Regalo");
});

test("a reader's code stays out of the field that somebody left the focus in", async ({ page }) => {
  await signIn(page, await createOwner("left-focus@quorvi.test"));
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();
  const scan = () => typeLikeReader(page, "9521003000015");
  const quantity = page.getByLabel("Cantidad de Aceite de girasol 900 ml");
  const customer = page.getByRole("combobox", { name: "Cliente" });
  const shipping = page.getByLabel("Valor del envío");
  await scan();
  await page.getByText("Envío", { exact: true }).click();
  await shipping.fill("8000");
  await scan();
  await customer.fill("Mar");
  await scan();
  await quantity.click();
  await scan();
  await expect
    .poll(() => Promise.all([quantity, customer, shipping].map((field) => field.inputValue())))
    .toEqual(["4", "Mar", "8.000"]);
});

test("a reader's code changes no field and sends no form, whichever is open", async ({ openTill }) => {
  const page = await openTill(await createOwner("forms@quorvi.test"));
  const cart = page.getByRole("list", { name: "Carrito" });
  const sale = page.getByRole("region", { name: "Venta" });
  const pay = async (method: string) => {
    await sale.locator('[aria-haspopup="menu"]', { hasText: "Pago" }).click();
    await page.getByRole("menuitemradio", { name: method }).click();
  };
  const payInParts = async () => {
    await pay("Mixto");
    await page.getByRole("button", { name: "Agregar", exact: true }).click();
    await page.getByRole("dialog").last().getByRole("button", { name: "Efectivo" }).click();
  };
  const openMore = async (name: string) => {
    await page.getByRole("button", { name: "Mas acciones de venta" }).click();
    await page.getByRole("switch", { name }).click();
  };
  const add = async (product: string) => {
    await page.getByRole("searchbox", { name: "Buscar producto" }).fill(product);
    await page.getByRole("button", { name: `Agregar ${product} al carrito` }).click();
  };
  await add("Torta de cumpleaños");

  await page.getByRole("button", { name: "Recibido / devuelta" }).click();
  await scanIntoEachField(page, sale.locator("label", { hasText: "Recibido" }));
  const dialogs: [name: string, open: () => Promise<unknown>][] = [
    ["Registro manual", () => page.getByRole("button", { name: "Registro manual" }).click()],
    ["Añadir nota", () => openMore("Añadir nota")],
    ["Pedido con abono", () => openMore("Pedido con abono")],
    ["Pago mixto", payInParts],
    ["Ingresar peso", () => add("Queso campesino")],
  ];
  for (const [name, open] of dialogs) {
    await open();
    const dialog = page.getByRole("dialog", { name });
    await scanIntoEachField(page, dialog);
    await dialog.getByRole("button", { name: "Cancelar" }).click();
  }
  await cart.getByText("Agua 600 ml").waitFor();

  await openInventory(page);
  const editor = await editProduct(page, "Aceite de girasol 900 ml");
  await editor.getByLabel("Venta *").focus();
  await typeLikeReader(page, "9520000000994");
  await expect.poll(() => editor.getByLabel("Código producto").inputValue()).toBe("9520000000994");
  await editor.getByRole("button", { name: "Características / descripción" }).click();
  await editor.getByRole("textbox", { name: "Características / descripción" }).fill("De girasol");
  await scanIntoEachField(page, editor, "9520000000994");
});

/** At the pace of quick and of slow readers, with either of the keys that they end with. */
const READERS = [
  { pauseMs: 5, end: "Enter" },
  { pauseMs: 30, end: "Enter" },
  { pauseMs: 50, end: "Enter" },
  { pauseMs: 5, end: "Tab" },
] as const;

/** By default an article that the shop knows: another one would lead to a question. */
async function scanIntoEachField(page: Page, form: Locator, code = "9521009000040"): Promise<void> {
  await form.waitFor();
  const fields = await form
    .locator("input:not([type=checkbox], [type=file], :disabled), textarea, [contenteditable]")
    .all();
  const readAll = () => Promise.all(fields.map(readField));
  const before = await readAll();
  expect(before.length).toBeGreaterThan(0);
  for (const [place, field] of fields.entries()) {
    await field.focus();
    await typeLikeReader(page, code, READERS[place % READERS.length]);
  }
  expect(await readAll()).toEqual(before);
}

const readField = (field: Locator) =>
  field.evaluate((element) => (element instanceof HTMLInputElement ? element.value : element.textContent));

/** The keys carry the times of a reader's, however slowly a busy machine hands them on. */
async function typeLikeReader(
  page: Page,
  code: string,
  { pauseMs, end }: { pauseMs: number; end: string } = READERS[0],
): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const startedAt = Date.now();
  const keys = [...code].map((key) => ({ key, text: key }));
  const strokes = [...keys, end === "Enter" ? { key: end, text: "\r" } : { key: end }].flatMap((stroke, index) => {
    const timestamp = (startedAt + index * pauseMs) / 1_000;
    return [
      devTools.send("Input.dispatchKeyEvent", { type: "keyDown", timestamp, ...stroke }),
      devTools.send("Input.dispatchKeyEvent", { type: "keyUp", timestamp, key: stroke.key }),
    ];
  });
  await Promise.all(strokes);
  await devTools.detach();
}
