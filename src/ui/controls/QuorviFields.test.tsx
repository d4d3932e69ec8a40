import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { QuorviTextField } from "./QuorviFields";
import { QuorviSegmentedControl, QuorviTabs } from "./QuorviSegmentedControl";
import { click, find, findButton, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

test("a field is described by its error, else by its hint", () => {
  show(<QuorviTextField id="price" label="Precio" hint="Con impuestos" error="Falta el precio" />);
  const input = find("input");
  expect(input.getAttribute("aria-invalid")).toBe("true");
  expect(find(`#${input.getAttribute("aria-describedby")}`).textContent).toBe("Falta el precio");
  show(<QuorviTextField id="price" label="Precio" hint="Con impuestos" />);
  expect(input.getAttribute("aria-invalid")).toBe("false");
  expect(find("#price-message").textContent).toBe("Con impuestos");
  show(<QuorviTextField label="Precio" />);
  expect(find("label").textContent).toBe("Precio");
});

test("the chosen segment has the very same value, and a count of none is a count", () => {
  const choose = vi.fn();
  const options = [{ value: "1", label: "Mesa", count: 0 }];
  show(<QuorviSegmentedControl<string | number> value={1} options={options} onChange={choose} />);
  const segment = findButton("Mesa0");
  expect(segment.getAttribute("aria-checked")).toBe("false");
  show(<QuorviSegmentedControl value="1" options={options} onChange={choose} />);
  expect(segment.getAttribute("aria-checked")).toBe("true");
  click(segment);
  expect(choose).toHaveBeenCalledExactlyOnceWith("1");
});

const DELIVERIES = ["Recoge", "Envío", "Mesa", "Barra"].map((value) => ({
  value,
  label: value,
  disabled: value === "Mesa",
}));

function Delivery({ Control }: { Control: typeof QuorviSegmentedControl | typeof QuorviTabs }) {
  const [value, setValue] = useState("Envío");
  return <Control value={value} onChange={setValue} options={DELIVERIES} />;
}

test.each([
  { Control: QuorviSegmentedControl, chosen: "[aria-checked=true]" },
  { Control: QuorviTabs, chosen: "[aria-selected=true]" },
])("a choice is one stop of the keyboard, and arrows choose within it: $chosen", ({ Control, chosen }) => {
  show(<Delivery Control={Control} />);
  find(chosen).focus();
  const press = (key: string) => {
    act(() => void document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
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
