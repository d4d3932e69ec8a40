/*
 * Follows drafts of the form from opening through edits to the stored form. The functions return
 * new drafts and leave the given one as it was, so one draft can serve several checks.
 */
import { expect, test } from "vitest";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import {
  addCustomerFormField,
  type CustomerFormDraft,
  closeCustomerFormDraft,
  insertFormOption,
  openCustomerFormDraft,
  removeCustomerFormField,
  tidyFormLabel,
  updateCustomerFormField,
} from "./customerFormDraft";

/**
 * An empty object gives the standard form, which has eight fields.
 */
const openForm = (stored = {}) => openCustomerFormDraft(serializePublicCustomerFormConfig(stored));

const getLast = ({ fields }: CustomerFormDraft) => {
  const field = fields.at(-1);
  if (!field) throw new Error("Every form has fields.");
  return field;
};

test("a field that buyers choose in has a row to write in, and nothing empty is stored", () => {
  const added = addCustomerFormField(openForm());
  const { id } = getLast(added);
  const choice = updateCustomerFormField(added, id, { type: "single" });
  const [first] = getLast(choice).options;
  expect(first?.text).toBe("");
  const written = insertFormOption(
    [
      { id: "s", text: "S" },
      { id: "m", text: "M " },
    ],
    "s",
  );
  expect(written.map(({ text }) => text)).toEqual(["S", "", "M "]);
  const filled = updateCustomerFormField(choice, id, { options: written });
  // The new field is the ninth, so its order is 8. The blank option is dropped and "M " loses its
  // space on the way to the stored form.
  expect(closeCustomerFormDraft(filled).fields.at(-1)).toMatchObject({ id, order: 8, options: ["S", "M"] });
  expect(getLast(updateCustomerFormField(filled, id, { options: [] })).options).toHaveLength(1);
});

test("a new field stays the last, whatever places an older version stored", () => {
  const stored = { fields: [{ id: "name", order: 40 }] };
  // The new field is created with 8, which is less than the stored 40. Closing the draft numbers
  // the fields by position, so "name" becomes 7 and the new field stays behind it.
  const added = addCustomerFormField(openForm(stored));
  const reopened = openCustomerFormDraft(closeCustomerFormDraft(added));
  expect(reopened.fields.slice(-2).map(({ label }) => label)).toEqual(["Nombre completo", "Nuevo campo"]);
});

test("only a field that the store added can go", () => {
  const added = addCustomerFormField(openForm());
  expect(removeCustomerFormField(added, "email").fields).toHaveLength(9);
  expect(removeCustomerFormField(added, getLast(added).id).fields).toHaveLength(8);
});

test.each([
  ["  color de  la camisa", " Color de la camisa"],
  ["ñapa", "Ñapa"],
  ["¿cuál?", "¿cuál?"],
  ["", ""],
])("the label «%s» is tidied", (label, tidied) => {
  // In "¿cuál?" the first character that isn't a space is "¿", which has no capital, so nothing
  // changes.
  expect(tidyFormLabel(label)).toBe(tidied);
});
