const NOT_TYPED = ["hidden", "checkbox", "radio", "button", "submit", "reset", "file", "range", "color"];
const TYPED_INPUT = `input${NOT_TYPED.map((type) => `:not([type="${type}"])`).join("")}`;
const EDITABLE = `:is(${TYPED_INPUT}, textarea):enabled:not([readonly]), [contenteditable="true"], [role="textbox"]`;

/** The field that takes what is typed there, if it is one. */
export function findEditable(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest(EDITABLE) : null;
}
