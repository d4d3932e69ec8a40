/*
 * Feeds stored forms of differing quality to `serializePublicCustomerFormConfig` and checks what
 * comes out: the fields every form has, the order of the questions, and which custom fields
 * survive.
 */
import { expect, test } from "vitest";
import { serializePublicCustomerFormConfig } from "./customerFormConfig";

test("a store without a form asks for what every store does", () => {
  const { fields, ...form } = serializePublicCustomerFormConfig(undefined);
  expect(form).toEqual({ version: 1, productSelectorEnabled: false, updatedAt: "" });
  expect(fields.map(({ id, state }) => `${id} ${state}`)).toEqual([
    "name required",
    "phone required",
    "document optional",
    "email optional",
    "address optional",
    "neighborhood optional",
    "city optional",
    "department optional",
  ]);
});

test("a fixed field keeps its place and state, unless the buyer would stay unknown", () => {
  // The custom field has no order of its own and follows the eight fixed ones at position 8, so
  // the name with its 10 comes last. "extra" is neither a fixed id nor one that starts with
  // "custom-" and is dropped, which leaves 8 + 1 = 9 fields.
  const { fields } = serializePublicCustomerFormConfig({
    productSelectorEnabled: "true",
    fields: [
      { id: "name", label: "Apodo", state: "hidden", order: 10 },
      { id: "email", state: "hidden" },
      { id: "extra", label: "De otra versión" },
      { id: "custom-a", type: "color", state: "secret" },
    ],
  });
  expect(fields.at(-1)).toMatchObject({ id: "name", label: "Nombre completo", state: "required" });
  expect(fields.at(-2)).toMatchObject({ id: "custom-a", label: "Campo 1", type: "text", state: "optional" });
  expect(fields.find(({ id }) => id === "email")?.state).toBe("hidden");
  expect(fields).toHaveLength(9);
});

test("what nobody has written isn't stored", () => {
  // The label " " is empty once trimmed, so the whole field goes, just as the blank option does.
  const edited = {
    fields: [
      { id: "custom-a", label: " Talla ", type: "single", options: ["S", " ", "M"] },
      { id: "custom-b", label: " " },
    ],
  };
  const custom = serializePublicCustomerFormConfig(edited).fields.filter(({ removable }) => removable);
  expect(custom).toMatchObject([{ label: "Talla", options: ["S", "M"] }]);
});
