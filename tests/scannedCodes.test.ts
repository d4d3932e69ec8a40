/*
 * Tests the till with keys that arrive at the pace of a code reader or of a person, since the two
 * must be treated differently. typeAtPace does the typing by stamping each key with its own time,
 * and scanIntoEachField uses it to show that a scan leaves the fields of a form as they were. The
 * first three tests make sales, with unknown codes, keyboard alone or a queue. The last two leave
 * the focus in fields and scan over it.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { editProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";

test("a reader at the counter sells by code, and finds a product for a code that nobody knows", async ({ page }) => {
  await signIn(page, await createOwner("reader@quorvi.test"));
  const cart = page.getByRole("list", { name: "Carrito" });
  const scan = (code: string) => typeAtPace(page, code);
  // The products have to be there before the first code, or the code could not be matched to one.
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();

  await scan("9521003000015");
  await cart.getByText("Aceite de girasol 900 ml").waitFor();
  // The button still offers to open, so the Enter at the end of the code hasn't pressed it.
  expect(await page.getByRole("button", { name: "Recibido / devuelta" }).textContent()).toContain("Abrir");

  await scan("NUEVO-1");
  const question = page.getByRole("dialog", { name: "Producto no encontrado" });
  await question.getByLabel("Asociar a producto existente").fill("agua 600");
  await question.getByRole("button", { name: /^Agua 600 ml/ }).click();
  await question.getByRole("button", { name: "Guardar" }).click();
  await cart.getByText("Código: NUEVO-1").waitFor();
  await question.waitFor({ state: "detached" });
  // The unknown code must not be left behind as a search.
  expect(await page.getByRole("searchbox", { name: "Buscar producto" }).inputValue()).toBe("");

  await page.getByRole("button", { name: "Registro manual" }).click();
  const manual = page.getByRole("dialog", { name: "Registro manual" });
  await manual.getByLabel("Nombre del ítem").fill("empaque de regalo");
  await manual.getByLabel("Venta", { exact: true }).fill("3000");
  await page.keyboard.press("Enter");
  await expect.poll(() => cart.getByRole("listitem").last().textContent()).toContain("Empaque De Regalo");
});

test("whole sales take a keyboard alone, and few keys", async ({ openTill }) => {
  const page = await openTill(await createOwner("keys@quorvi.test"));
  const sale = page.getByRole("region", { name: "Venta" });
  const [oil, water] = ["9521003000015", "9521009000040"];
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();
  // Counts what a person types or presses. Codes sent straight through typeAtPace stand for a
  // reader and aren't counted.
  let keyCount = 0;
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
    keyCount += keys.length;
  };
  const type = async (text: string) => {
    await typeAtPace(page, text, PERSON);
    keyCount += text.length;
  };
  /**
   * Enters the cash and finishes the sale. Returns what was in the cart, the change, and the number of keys that the
   * sale took.
   */
  const finish = async (cash: string) => {
    await type(cash);
    // An extra key that must neither add to the cart nor finish the sale.
    await press("Enter");
    // Takes the extra Enter out of the count again, as the sale doesn't need it.
    keyCount--;
    const lines = await sale.getByText(/ x \d+$/).allTextContents();
    const change = await sale.getByRole("button", { name: /devuelta/i }).textContent();
    const readAmount = (text: string | null) => text?.split("\u00a0")[1];
    await press("Tab", "Enter");
    await sale.getByText("Carrito vacío").waitFor();
    const keys = keyCount;
    // Starts the count for the next sale, after this one's has been set aside.
    keyCount = 0;
    return { lines: lines.map(readAmount), change: readAmount(change), keys };
  };

  for (const code of [oil, oil, water]) await typeAtPace(page, code);
  // 2 x 10,900 and 2,200 make 24,000, so 30,000 leaves 6,000. The keys are five digits, Tab and
  // Enter.
  expect(await finish("30000")).toEqual({ lines: ["10.900 x 2", "2.200 x 1"], change: "6.000", keys: 7 });

  await type("azucar");
  await press("Enter");
  await typeAtPace(page, water);
  // 4,700 and 2,200 make 6,900, which leaves 100. Six letters, Enter, four digits, Tab and Enter
  // are 13 keys, and the scanned water adds none.
  expect(await finish("7000")).toEqual({ lines: ["4.700 x 1", "2.200 x 1"], change: "100", keys: 13 });

  await type("huevo");
  await press("Enter", "Enter");
  // Five letters, two Enters, four digits, Tab and Enter are again 13 keys.
  expect(await finish("1000")).toEqual({ lines: ["700 x 1"], change: "300", keys: 13 });

  // A person can type several codes in a row, and a customer's number isn't taken for cash.
  await type(`/${oil}`);
  await press("Enter");
  // The second code is typed without the slash that began the first.
  await type(water);
  await press("Enter");
  await page.getByRole("combobox", { name: "Cliente" }).focus();
  await type("3094417720");
  await press("Enter");
  await page.getByRole("button", { name: "Editar cliente" }).waitFor();
  // 20,000 less 13,100 is 6,900. Had the customer's number been taken for cash, the change would
  // be another. The number of keys isn't compared here.
  expect(await finish("20000")).toMatchObject({ lines: ["10.900 x 1", "2.200 x 1"], change: "6.900" });
});

test("a queue is charged sale by sale, though nobody answers whether to print the receipts", async ({ openTill }) => {
  const owner = await createOwner("queue@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { receiptAskBeforePrintEnabled: true });
  const page = await openTill(owner);
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();
  for (const [code, cash, change] of [
    ["9521003000015", "20000", "9.100"],
    ["9521009000040", "5000", "2.800"],
    ["9521003000015", "12000", "1.100"],
  ] as const) {
    await typeAtPace(page, code);
    // The locator accepts a single match, so this also fails if an item of the previous sale is
    // still in the cart.
    await page.getByRole("list", { name: "Carrito" }).getByRole("listitem").waitFor();
    await typeAtPace(page, cash, PERSON);
    for (const key of ["Tab", "Enter"]) await page.keyboard.press(key);
    await page.getByText(`Devuelta: $\u00a0${change}. Venta`).waitFor();
    // Nobody closes this dialog, so the next code is scanned while it is open.
    await page.getByRole("dialog", { name: "Imprimir recibo" }).waitFor();
  }
});

test("a reader's code stays out of the field that somebody left the focus in", async ({ page }) => {
  await signIn(page, await createOwner("left-focus@quorvi.test"));
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();
  const scan = () => typeAtPace(page, "9521003000015");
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
  // Four scans of the same oil give a quantity of 4, even though the last was made with the focus
  // in the quantity itself. The other fields keep what was put in them, and the shipping shows
  // 8000 as "8.000".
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
  // Each dialog comes with the steps that open it. They are kept as functions, because one dialog
  // has to be cancelled before the next is opened.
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
  // The codes scanned over the forms must have reached the cart instead of being lost.
  await cart.getByText("Agua 600 ml").waitFor();

  await openInventory(page);
  const editor = await editProduct(page, "Aceite de girasol 900 ml");
  await editor.getByLabel("Venta *").focus();
  await typeAtPace(page, "9520000000994");
  // In the product editor a scan has a use: it fills in the product's code, though the focus was
  // in the price.
  await expect.poll(() => editor.getByLabel("Código producto").inputValue()).toBe("9520000000994");
  await editor.getByRole("button", { name: "Características / descripción" }).click();
  await editor.getByRole("textbox", { name: "Características / descripción" }).fill("De girasol");
  // Scans the code that the editor already holds. Another one would rightly change the code field,
  // and the comparison of all fields would fail.
  await scanIntoEachField(page, editor, "9520000000994");
});

/** The pace of quick and slow code readers, with the keys that they may send at the end. */
const READERS = [
  { pauseMs: 5, end: "Enter" },
  { pauseMs: 30, end: "Enter" },
  { pauseMs: 50, end: "Enter" },
  { pauseMs: 5, end: "Tab" },
] as const;

/**
 * Three times slower than the slowest reader above. No key is added at the end, so the tests press
 * Enter or Tab themselves and can count them.
 */
const PERSON = { pauseMs: 150, end: "" };

/** By default the code of an existing product, since an unknown one would lead to a question. */
async function scanIntoEachField(page: Page, form: Locator, code = "9521009000040"): Promise<void> {
  await form.waitFor();
  // all() doesn't wait for anything, which is why the form is awaited first.
  const fields = await form
    .locator("input:not([type=checkbox], [type=file], :disabled), textarea, [contenteditable]")
    .all();
  const readAll = () => Promise.all(fields.map(readField));
  const before = await readAll();
  // With no fields, the comparison at the end would pass without having tested anything.
  expect(before.length).toBeGreaterThan(0);
  for (const [place, field] of fields.entries()) {
    await field.focus();
    // Takes the readers in turn: the fourth field gets the one that ends with Tab, and the fifth
    // starts again with the first. A form with fewer than four fields doesn't meet them all.
    await typeAtPace(page, code, READERS[place % READERS.length]);
  }
  expect(await readAll()).toEqual(before);
}

const readField = (field: Locator) =>
  field.evaluate((element) => (element instanceof HTMLInputElement ? element.value : element.textContent));

/** Gives each key the time that a reader or a person would need, however slowly a busy machine passes them on. */
async function typeAtPace(
  page: Page,
  code: string,
  { pauseMs, end }: { pauseMs: number; end: string } = READERS[0],
): Promise<void> {
  // The DevTools protocol is used instead of page.keyboard because its key events accept a
  // timestamp.
  const devTools = await page.context().newCDPSession(page);
  const startedAt = Date.now();
  const keys = [...code].map((key) => ({ key, text: key }));
  // Enter carries a carriage return as its text, as a real key press does. Tab has no text, and an
  // empty end adds no key.
  const ends = end ? [end === "Enter" ? { key: end, text: "\r" } : { key: end }] : [];
  const strokes = [...keys, ...ends].flatMap((stroke, index) => {
    // The protocol wants seconds. With a pause of 30 ms, the third key is stamped 60 ms after the
    // start, whenever it really arrives.
    const timestamp = (startedAt + index * pauseMs) / 1_000;
    return [
      devTools.send("Input.dispatchKeyEvent", { type: "keyDown", timestamp, ...stroke }),
      devTools.send("Input.dispatchKeyEvent", { type: "keyUp", timestamp, key: stroke.key }),
    ];
  });
  // All strokes are already on their way, in order, as none waits for the answer to the one
  // before. The session must stay open until the last is answered.
  await Promise.all(strokes);
  await devTools.detach();
}
