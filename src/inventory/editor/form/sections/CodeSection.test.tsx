import { useLayoutEffect, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { generateShortId } from "../../../../core/rules/codes";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { click, find, findButton, insert, prepareTestPage, scan } from "../../../../ui/controls/testing/testPage";
import { blankProductForm, type ProductForm } from "../../productForm";
import { CodeSection } from "./CodeSection";

const show = prepareTestPage();
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

const bread: InventoryProduct = { id: "bread", name: "Pan", barcode: "7700" };

function open(initial: Partial<ProductForm> = {}, opened: InventoryProduct | null = null) {
  const editor = {
    form: blankProductForm,
    showNotification: vi.fn<(message: string, type?: string) => void>(),
    openProduct: vi.fn(),
    askToOpen: vi.fn(),
  };
  show(<Editor key={generateShortId()} initial={initial} opened={opened} editor={editor} />);
  return editor;
}

interface EditorProps {
  initial: Partial<ProductForm>;
  opened: InventoryProduct | null;
  editor: ReturnType<typeof open>;
}

function Editor({ initial, opened, editor }: EditorProps) {
  const [form, setForm] = useState({ ...blankProductForm, ...initial });
  useLayoutEffect(() => {
    editor.form = form;
  });
  return (
    <CodeSection
      {...editor}
      form={form}
      change={(fields) => setForm((before) => ({ ...before, ...fields }))}
      opened={opened}
      store={{ inventory: [bread], scannerModeSetting: "barcode", showNotification: editor.showNotification }}
    />
  );
}

const listCodes = ({ form }: ReturnType<typeof open>) => form.barcodes.map(({ code, quantity }) => [code, quantity]);

test("what is read for a new product asks for its units once, and then counts them", () => {
  const editor = open();
  scan("1234");
  expect(find<HTMLInputElement>('[role="dialog"] input').value).toBe("1");
  click(findButton("Agregar una unidad de este código"));
  click(findButton("Agregar código"));
  expect(listCodes(editor)).toEqual([["1234", 2]]);
  vi.advanceTimersByTime(1_300);
  scan("1234");
  scan("1234");
  expect(listCodes(editor)).toEqual([["1234", 3]]);
  expect(editor.showNotification).toHaveBeenLastCalledWith("Código 1234 actualizado: +1 unidad añadida.");
  expect(editor.form.stock).toBe("3");
});

test("what is read for a stored product goes to its field, and is one of several once it is added", () => {
  const tea = { id: "tea", name: "Té", barcode: "1234", stock: 8 };
  const editor = open({ barcode: "1234", stock: "8" }, tea);
  scan("7702001043309");
  expect(editor.form).toMatchObject({ barcode: "7702001043309", barcodes: [] });
  expect(editor.showNotification).toHaveBeenLastCalledWith("Código del producto: 7702001043309. Antes era 1234.");

  click(findButton("Agregar"));
  click(findButton("Cancelar"));
  expect(editor.form.barcode).toBe("7702001043309");
  click(findButton("Agregar"));
  click(findButton("Agregar código"));
  expect(editor.form.barcode).toBe("1234");
  expect(listCodes(editor)).toEqual([
    ["1234", 8],
    ["7702001043309", 1],
  ]);
});

test("a code of other goods never joins a product", () => {
  const editor = open({ variants: [{ name: "S", barcodes: [{ code: "S-10", quantity: 1 }] }], barcode: "7700" });
  scan("7700");
  click(findButton("Agregar"));
  expect(editor.askToOpen.mock.calls).toEqual([[bread], [bread]]);
  scan("S-10");
  expect(editor.showNotification).toHaveBeenLastCalledWith(
    "Ese código ya está asignado a una variable de este producto.",
    "error",
  );
  expect(document.querySelector('[role="dialog"]')).toBeNull();
});

test("while a code is typed, the products that have it are offered", () => {
  const editor = open();
  insert(find<HTMLInputElement>("input"), "77");
  click(findButton("Pan77000"));
  expect(editor.openProduct).toHaveBeenCalledExactlyOnceWith(bread);
});

test("units without a code are named beside those with one, and still there when the last code goes", () => {
  const barcodes = [{ code: "1234", quantity: 1 }];
  const editor = open({ barcode: "1234", barcodes, stock: "48" }, { id: "tea", name: "Té", stock: 48, barcodes });
  click(findButton("Agregar"));
  const codes = find('[aria-label="Códigos del producto"]');
  expect(codes.textContent).toContain("Stock total por códigos: 2 · Sin código: 47");
  click(findButton("Quitar 1234"));
  expect(editor.form).toMatchObject({ barcodes: [], stock: "49" });
});

test("units that were counted down under a code don't come back when it is hidden or taken away", () => {
  const barcodes = [{ code: "1234", quantity: 1 }];
  const tea = { id: "tea", name: "Té", stock: 1, barcodes };
  for (const last of ["Ocultar en 0", "Quitar 1234"]) {
    const editor = open({ barcodes, stock: "1" }, tea);
    click(findButton("Quitar una unidad de 1234"));
    click(findButton(last));
    expect(editor.form.stock).toBe("0");
  }
});

test("the main code takes over the units without another one, and counts none of them twice", () => {
  const barcodes = [{ code: "LINKED", quantity: 1 }];
  const typed = { barcode: "1234", barcodes };
  const editor = open({ ...typed, stock: "48" }, { id: "tea", name: "Té", stock: 48, ...typed });
  click(findButton("Agregar"));
  expect(find<HTMLInputElement>('[role="dialog"] input').value).toBe("47");
  click(findButton("Agregar código"));
  expect(find('[aria-label="Códigos del producto"]').textContent).not.toContain("Sin código");
  expect(editor.form.stock).toBe("48");
});
