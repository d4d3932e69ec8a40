/*
 * Checks what the form controls tell assistive technology, how the keyboard moves through a
 * choice, and how a form holds back a submission with faults. Delivery and ProductForm keep state
 * around the controls, so that a choice comes back to them as a new prop. The assertions read
 * attributes, focus and the listed faults, not the controls' inner state.
 */
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { CheckedForm } from "./CheckedForm";
import { LabelledField } from "./LabelledField";
import { QuorviTextField } from "./QuorviFields";
import { QuorviNumberField } from "./QuorviNumberField";
import { QuorviSegmentedControl, QuorviTabs } from "./QuorviSegmentedControl";
import { QuorviSelect } from "./QuorviSelect";
import { click, find, findButton, insert, listFaults, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

test("a field is described by its error, else by its hint", () => {
  show(<QuorviTextField id="price" label="Precio" hint="Con impuestos" error="Falta el precio" />);
  const input = find("input");
  expect(input.getAttribute("aria-invalid")).toBe("true");
  // Looking the element up by the id also proves that `aria-describedby` points at something on
  // the page.
  expect(find(`#${input.getAttribute("aria-describedby")}`).textContent).toBe("Falta el precio");
  show(<QuorviTextField id="price" label="Precio" hint="Con impuestos" />);
  // `input` was found before the second show, so this holds only if the same element was updated
  // and not replaced.
  expect(input.getAttribute("aria-invalid")).toBe("false");
  expect(find(`#${input.getAttribute("aria-describedby")}`).textContent).toBe("Con impuestos");
  expect(find("label").textContent).toBe("Precio");
});

test("the chosen segment has the very same value, and a count of none is a count", () => {
  const choose = vi.fn();
  const options = [{ value: "1", label: "Mesa", count: 0 }];
  // The number 1 isn't the text "1", so the segment stays unchosen until `value` has the option's
  // own type.
  show(<QuorviSegmentedControl<string | number> value={1} options={options} onChange={choose} />);
  // The name is the label followed by the count; if the 0 were left out, it would be "Mesa".
  const segment = findButton("Mesa0");
  expect(segment.getAttribute("aria-checked")).toBe("false");
  show(<QuorviSegmentedControl value="1" options={options} onChange={choose} />);
  expect(segment.getAttribute("aria-checked")).toBe("true");
  click(segment);
  // The segment was already the chosen one: pressing it still tells the caller.
  expect(choose).toHaveBeenCalledExactlyOnceWith("1");
});

/**
 * The disabled "Mesa" stands between "Envío", where the test begins, and "Barra", so the first
 * arrow already has to pass over it.
 */
const DELIVERIES = ["Recoge", "Envío", "Mesa", "Barra"].map((value) => ({
  value,
  label: value,
  disabled: value === "Mesa",
}));

function Delivery({ Control }: { Control: typeof QuorviSegmentedControl | typeof QuorviTabs }) {
  const [value, setValue] = useState("Envío");
  return <Control value={value} onChange={setValue} options={DELIVERIES} />;
}

// From "Envío", the right arrow reaches "Barra" and then comes round to "Recoge"; the left arrow
// goes back round to "Barra", and Home returns to "Recoge".
test.each([
  { Control: QuorviSegmentedControl, chosen: "[aria-checked=true]" },
  { Control: QuorviTabs, chosen: "[aria-selected=true]" },
])("a choice is one stop of the keyboard, and arrows choose within it: $chosen", ({ Control, chosen }) => {
  show(<Delivery Control={Control} />);
  find(chosen).focus();
  const press = (key: string) => {
    act(() => void document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
    // Finds what is chosen, what the Tab key stops at and what has the focus. An element that
    // matches more than once is listed once, so a single text means that all three are the same
    // button.
    const marked = document.querySelectorAll(`${chosen}, button[tabindex="0"], :focus`);
    return [...marked].map(({ textContent }) => textContent);
  };
  // What is disabled is passed over, and the last is beside the first.
  expect(["ArrowRight", "ArrowRight", "ArrowLeft", "Home"].map(press)).toEqual([
    ["Barra"],
    ["Recoge"],
    ["Barra"],
    ["Recoge"],
  ]);
});

test("a form that is sent says at each field what is missing or wrong, until somebody answers it", () => {
  const save = vi.fn();
  show(<ProductForm save={save} />);
  // The form has its faults from the start, but none is shown before somebody tries to send it.
  expect(listFaults()).toEqual([]);
  click(findButton("Guardar"));
  expect(save).not.toHaveBeenCalled();
  // The name is a single space, which the browser's own `required` would accept but which counts
  // as missing here. "Código" has no rule and isn't listed.
  expect(listFaults()).toEqual([
    "Completa este dato.",
    "Escribe el precio.",
    "Escribe un correo como ana@tienda.co.",
    "Elige una opción.",
  ]);
  const [, name, price, email] = document.querySelectorAll("input");
  if (!name || !price || !email) throw new Error("The form lacks a field.");
  // The first input is "Código", which has no fault, so the focus passes it and goes to the first
  // field that has one.
  expect(document.activeElement).toBe(name);

  insert(name, "Café");
  insert(price, "5");
  // The caret of an address is the browser's own matter.
  email.value = "ana@tienda.co";
  // Setting `value` from code fires no event, so the test sends the one that typing would cause.
  act(() => email.dispatchEvent(new Event("input", { bubbles: true })));
  expect(listFaults()).toEqual(["Elige una opción."]);
  // This button sets the category without touching the select, so the fault has to go when the
  // value changes, not only when the control is used.
  click(findButton("Sugerir"));
  expect(listFaults()).toEqual([]);
  click(findButton("Guardar"));
  expect(save).toHaveBeenCalledOnce();
});

/**
 * Begins with four faults: a blank name, a price of 0, an address without "@" and no category.
 * They differ in kind, since `required`, a caller's own `fault` text, the input's type and a
 * select each have to be reported.
 */
function ProductForm({ save }: { save: (form: unknown) => void }) {
  const [form, setForm] = useState({ name: " ", price: "0", category: "" });
  return (
    <CheckedForm onSubmit={() => save(form)}>
      <QuorviTextField label="Código" />
      <QuorviTextField
        required
        label="Nombre"
        value={form.name}
        onChange={({ target }) => setForm({ ...form, name: target.value })}
      />
      <QuorviNumberField
        label="Precio"
        fault={Number(form.price) === 0 && "Escribe el precio."}
        value={form.price}
        onChange={({ target }) => setForm({ ...form, price: target.value })}
      />
      <QuorviTextField label="Correo" type="email" defaultValue="ana" />
      <LabelledField label="Categoría">
        <QuorviSelect
          required
          ariaLabel="Categoría"
          value={form.category}
          options={["Bebidas"]}
          onChange={(category) => setForm({ ...form, category })}
        />
      </LabelledField>
      <button type="submit">Guardar</button>
      <button type="button" onClick={() => setForm({ ...form, category: "Bebidas" })}>
        Sugerir
      </button>
    </CheckedForm>
  );
}
