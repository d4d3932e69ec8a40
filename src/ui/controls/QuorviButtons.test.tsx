/*
 * Checks the shared buttons by what the page shows of them: the disabled state, the spinner, the
 * calls of the handler and the class names. The first tests press buttons whose handler returns a
 * promise, with and without waiting for it. The others cover forms, labels that mean work is under
 * way, and colours that a caller brings along.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { isBusyButtonLabel } from "./busyLabel";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "./QuorviButtons";
import { click, findButton, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

test.each(["fulfilled", "rejected"])("a double tap charges once, until the promise is %s", async (end) => {
  let settle = () => {};
  const charge = vi.fn(
    () =>
      new Promise<void>((resolve, reject) => {
        // Hands the end of the latest promise to the test, which so decides how long the charge
        // lasts.
        settle = end === "fulfilled" ? resolve : reject;
      }),
  );
  show(<QuorviPrimaryButton onClick={charge}>Cobrar</QuorviPrimaryButton>);
  const button = findButton("Cobrar");
  // Both clicks fall within one act, before React has drawn the button as disabled, so the
  // `disabled` attribute alone wouldn't stop the second.
  act(() => {
    button.click();
    button.click();
  });
  expect(charge).toHaveBeenCalledTimes(1);
  expect(button.disabled).toBe(true);
  expect(button.getAttribute("aria-busy")).toBe("true");
  expect(button.querySelector(".quorvi-busy-spinner")).not.toBeNull();

  await act(async () => settle());
  expect(button.disabled).toBe(false);
  click(button);
  expect(charge).toHaveBeenCalledTimes(2);
});

test("a button that doesn't wait for its action can be pressed again at once", () => {
  // This promise never settles: a button that waited for it would stay disabled and lose the
  // second click.
  const add = vi.fn(() => new Promise(() => {}));
  show(
    <QuorviSecondaryButton autoLoading={false} onClick={add}>
      Agregar
    </QuorviSecondaryButton>,
  );
  click(findButton("Agregar"));
  click(findButton("Agregar"));
  expect(add).toHaveBeenCalledTimes(2);
});

test("a button leaves the form around it alone, unless it is there to submit it", () => {
  const submit = vi.fn((event) => event.preventDefault());
  // In a form, a button without a type submits by the browser's default. The first button passes
  // none and relies on ActionButton's own default, "button".
  show(
    <form onSubmit={submit}>
      <QuorviSecondaryButton>Atrás</QuorviSecondaryButton>
      <QuorviPrimaryButton type="submit">Guardar</QuorviPrimaryButton>
    </form>,
  );
  click(findButton("Atrás"));
  expect(submit).not.toHaveBeenCalled();
  click(findButton("Guardar"));
  expect(submit).toHaveBeenCalledTimes(1);
});

// A label may be a list of React nodes, so elements, null, false and numbers have to be read as
// well as strings.
test.each([
  { label: "Guardando cambios...", isBusy: true },
  { label: ["3 de 8: ", <b key="step">SUBIENDO</b>], isBusy: true },
  { label: "Guardar", isBusy: false },
  { label: [null, false, 8], isBusy: false },
])("a label that says work is under way makes the button busy: $label", ({ label, isBusy }) => {
  expect(isBusyButtonLabel(label)).toBe(isBusy);
});

// `hover:bg-bad` doesn't count as a ground, since OWN_GROUND wants `bg-` at the start of a class,
// and `text-small` isn't among the writing colours, so the brand's colours stay. `bg-bad` brings
// `text-app`, and the light `bg-surface-2` brings `text-ink`.
test.each([
  { className: "mt-2 text-small hover:bg-bad", colours: ["bg-brand", "text-on-brand", "text-small"] },
  { className: "bg-bad", colours: ["bg-bad", "text-app"] },
  { className: "bg-surface-2", colours: ["bg-surface-2", "text-ink"] },
  { className: "bg-surface text-bad", colours: ["bg-surface", "text-bad"] },
])("what a caller paints keeps readable writing: $className", ({ className, colours }) => {
  show(<QuorviPrimaryButton className={className}>Seguir</QuorviPrimaryButton>);
  const classes = [...findButton("Seguir").classList];
  // Classes with a variant in front, such as `disabled:bg-surface-2`, don't match and are left out
  // of the comparison.
  expect(classes.filter((name) => /^(bg|text)-/.test(name)).sort()).toEqual(colours.sort());
});
