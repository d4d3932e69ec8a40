import { expect, test } from "vitest";
import { addContact, changeContact, listShownContacts } from "./contactList";

const write = (...ids: string[]) => ids.map((id) => ({ id, name: id, phone: "", message: "" }));

test("a store without contacts has a row to fill in, which is kept with the first letter", () => {
  const [first, ...others] = listShownContacts([]);
  expect([first?.name, others]).toEqual(["Contacto principal", []]);
  expect(changeContact(listShownContacts([]), first?.id ?? "", { phone: "3" })).toEqual([{ ...first, phone: "3" }]);
});

test.each([
  { shown: ["contact-draft-1", "contact-draft-3"], added: { id: "contact-draft-4", name: "Contacto 3" } },
  { shown: ["contact-primary-draft"], added: { id: "contact-draft-2", name: "Contacto 2" } },
  { shown: ["a", "b", "c", "d", "e", "f", "g", "h"], added: undefined },
])("beside $shown a new one is $added", ({ shown, added }) => {
  const contacts = addContact(write(...shown));
  expect(contacts[shown.length]).toEqual(added && { ...added, phone: "", message: "" });
});
