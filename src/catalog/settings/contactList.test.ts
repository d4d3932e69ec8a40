/*
 * Checks the contact list's empty state, its limit and its merging when two people edit at once.
 */
import { expect, test } from "vitest";
import { layChanges } from "../../store-settings/layChanges";
import { addContact, changeContact, listShownContacts } from "./contactList";

const write = (...ids: string[]) => ids.map((id) => ({ id, name: id, phone: "", message: "" }));

test("a store without contacts has a row to fill in, which is kept with the first letter", () => {
  const [first, ...others] = listShownContacts([]);
  expect([first?.name, others]).toEqual(["Contacto principal", []]);
  // The second call must return the row with the same id, or the change would find nothing to
  // edit.
  expect(changeContact(listShownContacts([]), first?.id ?? "", { phone: "3" })).toEqual([{ ...first, phone: "3" }]);
});

test("a store has eight contacts at most", () => {
  const seven = write("a", "b", "c", "d", "e", "f", "g");
  const eight = addContact(seven);
  expect(eight[7]).toMatchObject({ name: "Contacto 8", phone: "", message: "" });
  // At the limit, adding returns an equal list.
  expect(addContact(eight)).toEqual(eight);
});

test("of two people who each add a contact at the same time, neither takes the other's place", () => {
  const [mine, theirs] = [addContact(write("a")), addContact(write("a"))];
  // One shared contact and two new ones make three; equal ids would let one replace the other.
  expect(layChanges({ list: mine }, { list: write("a") }, { list: theirs }).list).toHaveLength(3);
});
