import { flushSync } from "react-dom";

/**
 * How a form says what is missing or wrong. Each control knows its own fault, and its frame shows it once the form is sent:
 *
 *   sent ──> checkFields ──"invalid"──> FieldFrame: a line below the field ──first key──> gone
 *
 * A control's fault comes from `required` and `type`, or from `data-fault` where only the screen can tell. The first one in
 * reading order gets the focus. True where nothing is wrong.
 */
export function checkFields(form: Element): boolean {
  const controls = form.querySelectorAll<HTMLElement>("input, textarea, button");
  const wrong = [...controls].filter((control) => readFault(control) !== "");
  // The lines take their room before the page is scrolled.
  flushSync(() => {
    for (const control of wrong) control.dispatchEvent(new Event("invalid", { cancelable: true }));
  });
  const [first] = wrong;
  if (!first) return true;
  // Within the same event: later, an iPhone would open no keyboard.
  first.focus({ preventScroll: true });
  findWholeField(first).scrollIntoView({ block: "nearest" });
  return false;
}

/** Why a form can't be sent with this control as it is; empty where it can. */
export function readFault(control: HTMLElement): string {
  if (control.matches(":disabled")) return "";
  if (control.dataset.fault) return control.dataset.fault;
  if (!(control instanceof HTMLInputElement || control instanceof HTMLTextAreaElement) || control.readOnly) return "";
  const { required, validity, type, value } = control;
  if (validity.valueMissing && ["checkbox", "radio"].includes(type)) return "Elige una opción.";
  if (required && !value.trim()) return "Completa este dato.";
  return type === "email" && validity.typeMismatch ? "Escribe un correo como ana@tienda.co." : "";
}

/** A control with its label and what is said below it. */
export function findWholeField(control: Element): Element {
  return control.closest("[data-quorvi-field]") ?? control;
}
