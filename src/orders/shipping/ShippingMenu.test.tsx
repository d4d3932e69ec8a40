/*
 * Opens the shipping menu as different team members and checks who is offered the balance held at
 * 99Envios. A test desk supplies the profile, and the portal is forced to be available, so rights
 * alone make the difference.
 */
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ShippingMenu } from "./ShippingMenu";
import { openTestDesk } from "./testing/shippingDesk";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// The real addresses stay; only `hasPortal` is overridden, as the menu lists no portal entries
// without it.
vi.mock("../../shipping/account/portalAddresses", async (load) => ({ ...(await load<object>()), hasPortal: true }));

const show = prepareTestPage();

const eva: TeamProfile = { id: "eva", storeId: "store", name: "Eva", role: "sales" };

const people: { who: string; rights: Partial<TeamProfile>; isOffered: boolean }[] = [
  { who: "an administrator", rights: { role: "master" }, isOffered: true },
  { who: "a cashier with the right to it", rights: { permissions: ["envios99_wallet"] }, isOffered: true },
  { who: "no other cashier", rights: { permissions: ["orders"] }, isOffered: false },
];
test.each(people)("the store's money at 99Envios is for $who", ({ rights, isOffered }) => {
  // The rights of each case are laid over a sales profile, so a case names just what differs.
  const { desk } = openTestDesk({ settings: { selectedProfile: { ...eva, ...rights } } });
  show(<ShippingMenu desk={desk} />);
  click(findButton("Acciones 99Envios"));
  const offers = [...document.querySelectorAll('[role="menuitem"]')].map(({ textContent }) => textContent);
  // Offered to all three, which shows that the menu is open and the portal entries are listed. A
  // missing balance below then comes from the rights. The texts are compared by their beginning
  // because an entry's description follows its label.
  expect(offers.some((text) => text?.startsWith("Solicitar recogida"))).toBe(true);
  expect(offers.some((text) => text?.startsWith("Ver saldo de contra entrega"))).toBe(isOffered);
});
