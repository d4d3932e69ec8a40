/*
 * Checks the changes to a form's codes and the stock that results from them. The functions return
 * only changed fields and leave their input alone, so the tests share the same forms and spread
 * them to vary a field.
 */
import { expect, test } from "vitest";
import {
  addCode,
  type CodedForm,
  countUnitsByCode,
  hideCodesAtZero,
  increaseCode,
  removeCode,
  setCodeQuantity,
  suggestCodeQuantity,
} from "./productCodes";

const blank: CodedForm = { barcode: "", barcodes: [], stock: "" };
/**
 * Its nine units must stay out of every sum. If they were counted, adding one unit to `coded`
 * would give 12 instead of 3.
 */
const hidden = { code: "OLD", quantity: 9, active: false };
const coded: CodedForm = {
  barcode: "",
  barcodes: [{ code: "A", quantity: 2 }, { code: "B", quantity: 0 }, hidden],
  stock: "2",
};

/**
 * Writes each entry as short text, which leaves out the timestamps that differ from run to run.
 */
const list = ({ barcodes }: Pick<CodedForm, "barcodes">) =>
  barcodes.map(({ code, quantity, active }) => `${code} ${quantity}${active === false ? " hidden" : ""}`);

test("codes are counted up, set, hidden and taken away, and those hidden before are gone with that", () => {
  expect(list(increaseCode(coded, "A"))).toEqual(["A 3", "B 0"]);
  // The typed code matches after trimming, so the field is emptied. The stock becomes 2 + 4 = 6.
  expect(increaseCode({ ...coded, barcode: " A " }, "A", 4)).toMatchObject({ barcode: "", stock: "6" });
  // A negative quantity is raised to 0, and the entry stays in the list.
  expect(list(setCodeQuantity(coded, "A", -1))).toEqual(["A 0", "B 0"]);
  expect(list(hideCodesAtZero(coded))).toEqual(["A 2", "B 0 hidden"]);
  expect(list(removeCode(coded, "A"))).toEqual(["B 0"]);
});

test("a variant's stock follows its codes, until the last one is gone", () => {
  expect(countUnitsByCode(coded, setCodeQuantity(coded, "B", 5)).stock).toBe("7");
  const one = { ...coded, barcodes: [{ code: "A", quantity: 2 }] };
  // With no entries left there is nothing to add up, so the typed stock of 2 is kept instead of
  // falling to 0.
  expect(countUnitsByCode(one, removeCode(one, "A"))).toEqual({ barcodes: [], stock: "2" });
});

// With no other code, the new one takes the whole typed stock, or 1 if none was typed. In the
// fourth case A is another main code: it becomes an entry with its 12 units, C gets 1, and the
// stock rises to 13.
test.each([
  { product: "without stock", form: blank, units: 1, codes: ["C 1"], barcode: "", stock: "1" },
  {
    product: "whose stock was typed first",
    form: { stock: "12" },
    units: 12,
    codes: ["C 12"],
    barcode: "",
    stock: "12",
  },
  {
    product: "whose only code it is",
    form: { barcode: "C", stock: "12" },
    units: 12,
    codes: ["C 12"],
    barcode: "",
    stock: "12",
  },
  {
    product: "whose units all have another code",
    form: { barcode: "A", stock: "12" },
    units: 1,
    codes: ["A 12", "C 1"],
    barcode: "A",
    stock: "13",
  },
  { product: "with several codes", form: coded, units: 1, codes: ["A 2", "B 0", "C 1"], barcode: "", stock: "3" },
])("a new code loses none of the units of a product $product", ({ form, units, codes, barcode, stock }) => {
  const before = { ...blank, ...form };
  expect(suggestCodeQuantity(before, "C")).toBe(units);
  // Adds exactly the suggested quantity, since it is the two steps together that keep the typed
  // stock from being lost.
  const changed = addCode(before, "C", units);
  expect(changed).toMatchObject({ barcode, stock });
  expect(list(changed)).toEqual(codes);
});
