import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { BoundedNumberField } from "./BoundedNumberField";
import { CheckedForm } from "./CheckedForm";
import { click, find, findButton, insert, listFaults, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

/** A question for how many guests there are, who are 50 at most. */
function Question({ onSend }: { onSend: (guests: number) => void }) {
  const [guests, setGuests] = useState(2);
  return (
    <CheckedForm onSubmit={() => onSend(guests)}>
      <BoundedNumberField label="Personas" min={1} max={50} value={guests} onChange={setGuests} />
      <button type="submit">Enviar</button>
    </CheckedForm>
  );
}

/** The browser takes the focus to a button that is pressed; a phone's key for sending leaves it in the field. */
test.each([true, false])("nobody sends another number than they typed without having seen it: %s", (isPressed) => {
  const onSend = vi.fn();
  show(<Question onSend={onSend} />);
  const field = find<HTMLInputElement>("input");
  const send = () => {
    if (isPressed) act(() => findButton("Enviar").focus());
    click(findButton("Enviar"));
  };
  act(() => field.focus());
  field.select();
  insert(field, "60");
  send();
  expect(onSend).not.toHaveBeenCalled();
  expect(listFaults()).toEqual(["De 1 a 50"]);
  expect(document.activeElement).toBe(field);
  if (!isPressed) {
    field.select();
    insert(field, "50");
  }
  expect(field.value).toBe("50");
  send();
  expect(onSend).toHaveBeenCalledExactlyOnceWith(50);
});
