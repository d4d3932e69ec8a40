/*
 * Tests the picker as a person uses it, from the button that opens it to the colours the device
 * remembers. A small screen holds the chosen colour and feeds it back, while a mock records what
 * it was told. Local storage outlives a test, so it is emptied before the next one. The last cases
 * check the conversion between codes and mixer positions directly.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../controls/testing/testPage";
import { ColorPicker } from "./ColorPicker";
import { mixPickerColor, readPickerColor } from "./pickerColor";

const show = prepareTestPage();
const onChange = vi.fn();

beforeEach(() => {
  localStorage.clear();
  onChange.mockClear();
});

function Screen({ startColor }: { startColor: string }) {
  const [color, setColor] = useState(startColor);
  const change = (next: string) => {
    onChange(next);
    setColor(next);
  };
  return <ColorPicker value={color} onChange={change} label="Tema" />;
}

function openPicker(startColor = "#0f766e") {
  // The key makes a different start colour mount a new screen, since state ignores a changed
  // initial value.
  show(<Screen key={startColor} startColor={startColor} />);
  click(findButton("Elegir Tema"));
}

const codeField = () => find<HTMLInputElement>("[aria-label='Codigo hexadecimal']");
const press = (slider: string, key: string, shiftKey = false) =>
  act(() => {
    find(`[aria-label="${slider}"]`).dispatchEvent(new KeyboardEvent("keydown", { key, shiftKey, bubbles: true }));
  });
/**
 * Saved colours are told from the presets by their names, which begin with "Usar" instead of
 * "Color". The titles hold the bare codes.
 */
const savedColors = () =>
  [...document.querySelectorAll<HTMLElement>("[aria-label^='Usar ']")].map(({ title }) => title);

test("a colour is typed digit by digit, and the screen hears of it whenever it is one", () => {
  openPicker("nothing like a colour");
  expect(codeField().value).toBe("#111827");
  codeField().select();
  for (const digit of "#0F766E") insert(codeField(), digit);
  expect(codeField().value).toBe("#0F766E");
  // "#0F7" on the way is a valid code of three digits and is told as "#00ff77". The other
  // unfinished texts stay within the picker.
  expect(onChange.mock.calls.flat()).toEqual(["#00ff77", "#0f766e"]);
  // React's onBlur listens to focusout, as blur itself doesn't bubble. Leaving the field replaces
  // the typed capitals by the stored code.
  act(() => codeField().dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(codeField().value).toBe("#0f766e");
});

test("a colour can be mixed with the arrow keys, and a grey keeps the hue that was chosen for it", () => {
  openPicker("#808080");
  // With the capital key a step is 10 degrees. A grey looks the same at any hue, so the code stays
  // "#808080" while the slider stands at 10.
  press("Tono", "ArrowDown", true);
  expect(find("[aria-label=Tono]").ariaValueNow).toBe("10");
  expect(onChange).toHaveBeenLastCalledWith("#808080");
  press("Mezclador de saturacion y brillo", "ArrowRight", true);
  // Saturation 10 takes a tenth off the lowest channel, 80 to 73 in hexadecimal. The middle one is
  // 75 because the hue is still 10; a hue read back from the grey would be 0 and give 73 there as
  // well.
  expect(onChange).toHaveBeenLastCalledWith("#807573");
});

test("colours are kept when the picker is closed, except by Cancelar", () => {
  localStorage.setItem("quorvi-color-history-v1", JSON.stringify(["#ABC", "red", "#111111", "#111111"]));
  openPicker();
  expect(savedColors()).toEqual(["#aabbcc", "#111111"]);
  click(findButton("Color #fda4af"));
  click(findButton("Usar #111111"));
  // A preset is saved as soon as it is chosen. Choosing a saved colour doesn't move it; that
  // happens on closing.
  expect(savedColors()).toEqual(["#fda4af", "#aabbcc", "#111111"]);
  click(findButton("Cerrar"));

  click(findButton("Elegir Tema"));
  expect(savedColors()).toEqual(["#111111", "#fda4af", "#aabbcc"]);
  press("Tono", "ArrowDown");
  click(findButton("Cancelar"));
  click(findButton("Elegir Tema"));
  expect(savedColors()).toHaveLength(3);
});

test("the device keeps twelve colours, newest first", () => {
  // Codes from "#000010" to "#000021", twelve in all, so saving one more pushes out the last.
  const older = Array.from({ length: 12 }, (_, index) => `#0000${index + 10}`);
  localStorage.setItem("quorvi-color-history-v1", JSON.stringify(older));
  openPicker();
  click(findButton("Guardar"));
  expect(savedColors()).toEqual(["#0f766e", ...older.slice(0, 11)]);
});

// Both directions have to agree. In "#ff8000" green is 128 of 255, which is 30.1° and read as 30;
// back again, half of 255 is rounded up to 128. White, black and greys have no hue of their own
// and get 0.
test.each([
  ["#ff0000", 0, 100, 100],
  ["#ff8000", 30, 100, 100],
  ["#00ff00", 120, 100, 100],
  ["#0000ff", 240, 100, 100],
  ["#ff00ff", 300, 100, 100],
  ["#ffffff", 0, 0, 100],
  ["#000000", 0, 0, 0],
])("%s stands at %d° on the mixer", (hex, hue, saturation, brightness) => {
  expect(readPickerColor(hex)).toEqual({ hex, hue, saturation, brightness });
  expect(mixPickerColor(hue, saturation, brightness).hex).toBe(hex);
});
