/*
 * Drives the whole image editor through its page, as a seller would: sliders, dragging, shapes,
 * keys and buttons. The framing is not visible from outside until it is applied, so the tests
 * press the apply button to read it. Applying changes no history, which lets a test read the crop
 * between two steps of undo.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { PremiumImageCrop } from "../../../store-design/imageFraming";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PremiumMediaStudioDialog } from "./PremiumMediaStudioDialog";

const show = prepareTestPage();
const onApply = vi.fn<(patch: { imageCrop: PremiumImageCrop }) => void>();
const onCancel = vi.fn();

/**
 * The section is normalized first, so a test names only the crop fields it cares about. The
 * picture has no address, since framing works without one.
 */
async function open(imageCrop: Partial<PremiumImageCrop> = {}, style: PremiumStorefrontStyle = "standard") {
  const settings = { imageUrl: "", imageCrop };
  const section = normalizePremiumBuilderSection({ id: "hero", type: "hero", settings });
  show(
    <PremiumMediaStudioDialog open section={section} storefrontStyle={style} onCancel={onCancel} onApply={onApply} />,
  );
  // Waits until the dialog has looked for the picture.
  await act(async () => {});
}

/** Applies the framing and returns it. */
function readCrop(): Partial<PremiumImageCrop> | undefined {
  // Each reading is a real call of `onApply`, so a test that counts those calls has to clear the
  // mock first.
  click(findButton("Aplicar encuadre"));
  return onApply.mock.lastCall?.[0].imageCrop;
}

/**
 * React chooses its handler by the event's type, so a `MouseEvent` named like a pointer event will
 * do, and it carries `clientX` and `clientY`.
 */
const press = (element: Element, type: string, place: object = {}) =>
  act(() => void element.dispatchEvent(new MouseEvent(type, { bubbles: true, ...place })));

function slide(label: string, ...values: number[]) {
  const slider = find<HTMLInputElement>(`[aria-label="${label}"]`);
  press(slider, "pointerdown");
  for (const value of values) {
    // React watches the `value` property of the element itself. Setting it through the prototype
    // goes around that, so React sees a difference on `input` and calls `onChange`.
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
    setValue?.call(slider, String(value));
    act(() => void slider.dispatchEvent(new Event("input", { bubbles: true })));
  }
}

/**
 * Presses a key on the dialog itself, which has the focus once the studio has opened and after each press beside its
 * buttons.
 */
const pressKeys = (key: string, shiftKey = false) =>
  act(() => {
    // It must be cancelable, or `defaultPrevented` would stay false even when the keys were
    // handled.
    const event = new KeyboardEvent("keydown", { key, shiftKey, ctrlKey: true, bubbles: true, cancelable: true });
    find("[role=dialog]").dispatchEvent(event);
    expect(event.defaultPrevented).toBe(true);
  });

test("one press on a slider is one step, which the keys take back and do again", async () => {
  await open();
  // Three values after one press make one step, and the two of the rotation another. Two undos
  // therefore reach zoom 1 and rotation 0, and one redo brings back only the zoom.
  slide("Zoom", 1.2, 1.35, 1.5);
  slide("Rotacion", 10, 20);
  expect(readCrop()).toMatchObject({ zoom: 1.5, rotation: 20 });
  pressKeys("z");
  pressKeys("z");
  expect(readCrop()).toMatchObject({ zoom: 1, rotation: 0 });
  expect(findButton("Deshacer edición de imagen").disabled).toBe(true);
  pressKeys("Z", true);
  expect(readCrop()).toMatchObject({ zoom: 1.5, rotation: 0 });
});

test("a picture goes with the pointer, no further than its frame, in one step", async () => {
  await open({ x: 0, y: 10 });
  const surface = find("[data-premium-builder-image-drag-surface]");
  // A page without layout gives sizes of zero, so the frame gets 400 by 200 here. The first move
  // adds 200 / 400 * 100 = 50 to `x` and -20 / 200 * 100 = -10 to `y`, from 0 and 10 to 50 and 0.
  surface.getBoundingClientRect = () => new DOMRect(0, 0, 400, 200);
  surface.setPointerCapture = () => {};
  press(surface, "pointerdown", { clientX: 100, clientY: 100 });
  press(surface, "pointermove", { clientX: 300, clientY: 80 });
  expect(readCrop()).toMatchObject({ x: 50, y: 0 });
  // This would be 800 / 400 * 100 = 200, which is held at 100. The move after the release must
  // change nothing.
  press(surface, "pointermove", { clientX: 900, clientY: 80 });
  press(surface, "pointerup");
  press(surface, "pointermove", { clientX: 100, clientY: 100 });
  expect(readCrop()).toMatchObject({ x: 100, y: 0 });
  pressKeys("z");
  expect(readCrop()).toMatchObject({ x: 0, y: 10 });
});

test("only shapes with corners have a radius; Escape keeps what was stored", async () => {
  await open({ mask: "rounded", radius: 20 });
  expect(find<HTMLInputElement>('[aria-label="Radio de esquinas"]').value).toBe("20");
  click(findButton("Circulo"));
  expect(document.querySelector('[aria-label="Radio de esquinas"]')).toBeNull();
  // Reset goes to the plain rectangle, not back to the stored rounded shape with its radius of 20.
  click(findButton("Restablecer encuadre"));
  expect(readCrop()).toMatchObject({ mask: "rectangle", radius: 0 });
  onApply.mockClear();
  act(() => void document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true })));
  expect(onCancel).toHaveBeenCalledOnce();
  expect(onApply).not.toHaveBeenCalled();
});

// The section is the same both times; only the store's style decides whether the note appears.
test("where the cover's photo fills the background, the shapes say that buyers don't see them", async () => {
  await open({}, "standard");
  expect(document.body.textContent).toContain("la figura solo cambia esta vista");
  await open({}, "institutional-commerce");
  expect(document.body.textContent).not.toContain("la figura solo cambia esta vista");
});
