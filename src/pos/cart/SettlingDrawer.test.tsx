// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { SettlingDrawer } from "./SettlingDrawer";

/**
 * Called once for the file; each test then mounts its own tree through show.
 */
const show = prepareTestPage();

/**
 * The two differ in role: Alma as master is asked about the drawer, Ciro as sales is not.
 */
const alma: TeamProfile = { id: "alma", name: "Alma", role: "master", storeId: "store" };
const ciro: TeamProfile = { id: "ciro", name: "Ciro", role: "sales", storeId: "store" };
const soap = { id: "soap", name: "Jabón", price: 10_000, cost: 6_000 };

/** Bea has sold two for cash, and somebody makes it another number. */
function change(quantity: number, selectedProfile = alma) {
  // The sale points to Bea's shift and was paid with 20.000 in cash, which is two soaps at 10.000.
  const sold = { shiftId: "of-bea", total: 20_000, paymentMethod: "Efectivo" };
  const sale = createPosSaleStore({
    cart: [{ ...soap, quantity }],
    editingLayaway: { ...sold, transactionKind: "sale" },
  });
  // Whoever is at the till and Bea both have an open shift, so there are two drawers to choose
  // from.
  const shifts = [selectedProfile, { id: "bea", name: "Bea" }].map(({ id, name }) => {
    return { id: `of-${id}`, storeId: "store", status: "open", profileId: id, profileName: name };
  });
  const shell = createTestShell({ data: { shifts }, settings: { selectedProfile, cashierMode: true } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SettlingDrawer />
    </PosSaleProvider>,
  );
  return sale;
}

/**
 * Without a question there is no button, and this gives undefined. The cases that leave out
 * "asked" expect just that.
 */
const read = () => document.querySelector("button")?.textContent;

// Against the 20.000 already paid, three soaps cost 30.000, so 10.000 arrives; one costs 10.000,
// so 10.000 leaves. Two leave the cash as it was. The last case moves money as well, but its
// profile isn't asked.
test.each([
  { what: "costs more", quantity: 3, asked: "A la caja de Bea" },
  { what: "costs less", quantity: 1, asked: "De la caja de Bea" },
  { what: "costs the same", quantity: 2 },
  { what: "is changed by a cashier, who has the customer before them", quantity: 1, profile: ciro },
])("a colleague's sale that $what is settled: '$asked'", ({ quantity, profile, asked }) => {
  change(quantity, profile);
  expect(read()).toBe(asked);
});

test("whoever gives the money back out of another drawer says so", () => {
  const sale = change(1);
  // The first click opens the list and the second picks from it. Both the text and the store are
  // read back, since the choice has to reach the sale.
  const choose = (drawer: string) => {
    click(find("button"));
    click(findButton(drawer));
    return [read(), sale.getState().settlingTurnId];
  };
  expect(choose("De la caja de Alma")).toEqual(["De la caja de Alma", "of-alma"]);
  // No drawer at all is a choice too, and is stored as "general" instead of being left unset,
  // which would bring back the suggested drawer.
  expect(choose("No sale de una caja abierta")).toEqual(["No sale de una caja abierta", "general"]);
});
