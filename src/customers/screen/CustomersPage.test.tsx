/*
 * Tests how the customer page answers a request for a certain person, using a small parent that
 * holds the list and the request as the application would. The parent hands its two setters to the
 * tests, which use them to play changes arriving from elsewhere. The cases cover finding the right
 * one of two namesakes, waiting for somebody who isn't in the list yet, and losing a customer
 * while their form is open.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersPageProps } from "./CustomersPage";
import { createCustomerReader } from "./customerReader";
import type { CustomerFocus } from "./focusedCustomer";

const show = prepareTestPage();
/**
 * Answers every media query with a match, and has the listener methods so that subscribing to it
 * doesn't fail.
 */
const widenWindow = () =>
  vi.stubGlobal("matchMedia", () => ({ matches: true, addEventListener() {}, removeEventListener() {} }));
// Set before the page is loaded, which asks for the width at once.
widenWindow();
beforeEach(widenWindow);
/**
 * A static import would be hoisted above the stub and run before it, hence the awaited one.
 */
const { CustomersPage } = await import("./CustomersPage");

/**
 * Fills the fields that a case leaves out, so each case names just what it asks by.
 */
const NOBODY: CustomerFocus = { id: "", name: "", document: "", phone: "", email: "", nonce: 1 };
/**
 * Shares her name with the next record; id, phone and document tell them apart.
 */
const ana = { id: "ana", name: "Ana Ruiz", phone: "300", document: "0" };
const namesake = { id: "other-ana", name: "Ana Ruiz", phone: "301", document: "52" };
const general = { id: "general", name: "General", phone: "0", document: "0", isGeneralCustomer: true };

const shell = {
  activeStoreId: "s1",
  storeName: "La Esquina",
  isMaster: true,
  restaurantMode: false,
  customersOnDevice: "whole",
  historyOnDevice: "whole",
  selectedProfile: { id: "luz", name: "Luz", storeId: "s1", role: "master" },
  history: { orders: [], sales: [], layaways: [] },
  readAllCustomers: async () => [],
  onPersistCustomer: vi.fn(),
  onPersistCustomers: vi.fn(),
  showNotification() {},
  setConfirmDialog() {},
  queueDelete() {},
  onOpenOrder() {},
  onCloudRecordsWritten() {},
  onAuthorizationRequested() {},
  // False means that no other screen asked, so closing the detail clears the selection.
  onBackToSource: () => false,
} satisfies Partial<CustomersPageProps>;

/**
 * Set on each render of Page, so they can be called after show has drawn it.
 */
let receive: (customers: readonly CustomerRecord[]) => void;
let ask: (focus: CustomerFocus) => void;

/** Stands in for the application, which clears a request once it is answered. */
function Page({ known, wanted }: { known: readonly CustomerRecord[]; wanted: Partial<CustomerFocus> }) {
  const [customers, setCustomers] = useState(known);
  const [focus, setFocus] = useState<CustomerFocus | null>({ ...NOBODY, ...wanted });
  // Passed as an initialiser, so the reader is made once and survives the renders that follow a
  // new list.
  const [reader] = useState(createCustomerReader);
  receive = setCustomers;
  ask = setFocus;
  const forget = () => setFocus(null);
  return (
    <CustomersPage
      {...shell}
      reader={reader}
      activeCustomers={customers}
      customerFocus={focus}
      onFocusAnswered={forget}
      onCustomerChosen={forget}
    />
  );
}

/**
 * Empty when no customer is open, which the tests use as the sign of a closed detail.
 */
const readShown = () => document.querySelector("h2 + p")?.textContent ?? "";
const searchBox = () => document.querySelector<HTMLInputElement>('input[type="search"]');

// The id decides in the first case, although the document given is the other Ana's. Without an id,
// the name matches in spite of its lower case, and the document picks between the two.
test.each([
  { wanted: { id: "other-ana", name: "Ana Ruiz", document: "0" }, phone: "301" },
  { wanted: { name: "ana ruiz", document: "52" }, phone: "301" },
  { wanted: { name: "ana ruiz", document: "0" }, phone: "300" },
])("whoever is asked for by $wanted opens", async ({ wanted, phone }) => {
  show(<Page known={[general, ana, namesake]} wanted={wanted} />);
  await expect.poll(readShown).toContain(`Tel: ${phone}`);
  // An answered request opens nobody again when the list changes.
  click(findButton("Cerrar"));
  // The request was cleared when it was answered, so this new list finds nothing left to open.
  act(() => receive([general, ana, namesake, { id: "new", name: "Eva" }]));
  expect(readShown()).toBe("");
});

test("a customer who isn't known yet is looked for by name, and opens when they come", async () => {
  show(<Page known={[general, ana]} wanted={{ id: "late", name: "Eva Díaz" }} />);
  await expect.poll(() => searchBox()?.value).toBe("Eva Díaz");
  // The same button closes the box, and the query stays as a filter.
  click(findButton("Buscar cliente"));
  expect(searchBox()).toBeNull();
  expect(document.body.textContent).toContain("Búsqueda: Eva Díaz");
  // Searching by name doesn't answer the request, so it is still pending when this list brings the
  // wanted id. Opening her then clears the query too.
  act(() => receive([general, ana, { id: "late", name: "Eva Díaz", phone: "302" }]));
  await expect.poll(readShown).toContain("Tel: 302");
  expect(document.body.textContent).not.toContain("Búsqueda:");
});

test("a customer who is deleted elsewhere leaves the form, and nobody else gets into it", async () => {
  show(<Page known={[general, ana, namesake]} wanted={{ id: "ana" }} />);
  await expect.poll(readShown).toContain("Tel: 300");
  click(findButton("Editar"));
  expect(document.querySelector("#crm-customer-name")).not.toBeNull();
  // The form looks its customer up in the current list, so it goes once the id is no longer there.
  act(() => receive([general, namesake]));
  // A second request, with a new nonce, must open the detail and not the form.
  act(() => ask({ ...NOBODY, id: "other-ana", nonce: 2 }));
  await expect.poll(readShown).toContain("Tel: 301");
  expect(document.querySelector("#crm-customer-name")).toBeNull();
});
