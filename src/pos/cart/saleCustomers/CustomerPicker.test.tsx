import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { CustomerPicker } from "./CustomerPicker";

const show = prepareTestPage();
const activeCustomers = ["Ana", "Marta", "Mario"].map((name) => ({ id: name, name, phone: "301", document: "0" }));

function openPicker({ isPhone = false } = {}) {
  vi.stubGlobal("matchMedia", () => ({ matches: isPhone }));
  Element.prototype.scrollIntoView = () => {};
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeCustomers } })}>
      <section data-quorvi-pos-cart-panel="true">
        <CustomerPicker placeholder="General" />
      </section>
      <button type="button">Procesar</button>
    </PosSaleProvider>,
  );
  return { sale, field: find<HTMLInputElement>('[role="combobox"]') };
}

const isListed = () => document.querySelector('[role="listbox"]') !== null;

test("Enter chooses who is typed, also before the list has caught up with the last letters", () => {
  const { sale, field } = openPicker();
  act(() => field.focus());
  act(() => {
    insert(field, "marta");
    field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  });
  expect(sale.getState().selectedCustomer?.name).toBe("Marta");
});

test("a customer is found with the keyboard alone, and the list goes when somebody moves on", () => {
  const { sale, field } = openPicker();
  const press = (...keys: string[]) => {
    for (const key of keys) act(() => void field.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  };
  const readMarked = () => document.getElementById(field.getAttribute("aria-activedescendant") ?? "")?.textContent;
  act(() => field.focus());
  press("Enter");
  expect(readMarked()).toBeUndefined();
  insert(field, "mar");
  expect(find('[role="listbox"]').textContent).toBe(
    "MartaCC: Sin registrar - Tel: 301MarioCC: Sin registrar - Tel: 301",
  );
  press("Enter");
  expect(readMarked()).toContain("Marta");
  press("Escape", "ArrowDown");
  expect(isListed()).toBe(true);
  expect(readMarked()).toBeUndefined();
  press("ArrowDown");
  press("ArrowDown", "Enter");
  expect(sale.getState().selectedCustomer?.name).toBe("Mario");
  expect(document.activeElement).toBe(document.body);

  act(() => sale.setState({ selectedCustomer: null }));
  expect(isListed()).toBe(false);
  act(() => field.focus());
  expect(isListed()).toBe(true);
  expect(document.querySelectorAll('[role="option"]:not([tabindex="-1"])')).toHaveLength(0);
  act(() => findButton("Procesar").focus());
  expect(isListed()).toBe(false);

  act(() => field.focus());
  insert(field, "ana");
  press("Enter");
  expect(sale.getState().selectedCustomer?.name).toBe("Ana");
});

test("on a phone the cart is back in its place when the keyboard has come", async () => {
  const { field } = openPicker({ isPhone: true });
  const cart = find("section");
  cart.scrollTop = 80;
  act(() => field.focus());
  cart.scrollTop = 0;
  await expect.poll(() => cart.scrollTop).toBe(80);
});
