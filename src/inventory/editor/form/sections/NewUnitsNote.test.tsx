import { expect, test } from "vitest";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { blankProductForm, type ProductForm } from "../../productForm";
import { NewUnitsNote } from "./NewUnitsNote";

const show = prepareTestPage();

test.each<{ edited: Partial<ProductForm>; stockBefore?: number; isTold: boolean }>([
  { edited: { stock: "15", price: "3000" }, isTold: true },
  { edited: { stock: "15" }, isTold: false },
  { edited: { stock: "8", price: "3000" }, isTold: false },
  { edited: { stock: "15", price: "3000" }, stockBefore: 0, isTold: false },
])("$edited on $stockBefore units: $isTold", ({ edited, stockBefore = 10, isTold }) => {
  const opened = { id: "tea", name: "Té", stock: stockBefore, cost: 1_000, price: 2_500 };
  const form = { ...blankProductForm, stock: String(stockBefore), cost: "1000", price: "2500", ...edited };
  show(<NewUnitsNote form={form} opened={opened} />);
  expect(document.body.textContent?.includes("unidades nuevas")).toBe(isTold);
});
