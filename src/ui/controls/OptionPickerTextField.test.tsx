/*
 * Checks both ways to fill the field, first without options and then with them, through one
 * handler that records the text it is given.
 */
import { expect, test, vi } from "vitest";
import { OptionPickerTextField } from "./OptionPickerTextField";
import { click, find, findButton, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

test("a text can be typed, or taken from those used before", () => {
  const change = vi.fn();
  const onChange = ({ target }: { target: { value: string } }) => change(target.value);
  show(<OptionPickerTextField modalTitle="Subcategorías" onChange={onChange} />);
  // Without options there is nothing to pick, yet typing still works.
  expect(findButton("Abrir subcategorías").disabled).toBe(true);
  insert(find<HTMLInputElement>("input"), "Jugos");
  expect(change).toHaveBeenLastCalledWith("Jugos");

  show(
    <OptionPickerTextField
      modalTitle="Subcategorías"
      value="5"
      options={["Lácteos", { value: 5 }]}
      onChange={onChange}
    />,
  );
  click(findButton("Abrir subcategorías"));
  // The value is the text "5" and the option holds the number 5, so this match must not depend on
  // the type.
  expect(find("[aria-pressed=true]").textContent).toBe("5");
  click(findButton("Lácteos"));
  expect(change).toHaveBeenLastCalledWith("Lácteos");
  expect(document.querySelector("[role=dialog]")).toBeNull();
});
