/*
 * Shows the customers page over an invented shop whose size can be switched, and answers its
 * writes from memory. The shop's customers, history and reader live in one state object: choosing
 * a size replaces all three together, while a delete or an edit replaces only the customers. The
 * page gets the new list back through its props, and its messages end up in the notice beside the
 * controls.
 */
import { useState } from "react";
import type { TeamProfile } from "../src/core/rules/profiles";
import type { StoreHistory } from "../src/customers/customerHistory/customerHistory";
import type { CustomerRecord } from "../src/customers/customerRecord";
import { CustomersPage } from "../src/customers/screen/CustomersPage";
import { type CustomerReader, createCustomerReader } from "../src/customers/screen/customerReader";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/**
 * The selected option is found by comparing these values with the length of the customer list, so
 * createShop has to return exactly as many customers as it is asked for.
 */
const SIZES = [
  { value: 0, label: "Nadie" },
  { value: 30, label: "Pocos" },
  { value: 20_000, label: "20.000" },
];

const ADMINISTRATOR: TeamProfile = { id: "ana", storeId: "store", name: "Ana Torres", role: "master", isOwner: true };

/** The whole page of customers, also with the customers and sales of many years. */
export function CustomersOfAStore() {
  const [shop, setShop] = useState(() => createShop(30));
  // Closing unmounts CustomersPage, but the shop and its reader stay in the state above it, so
  // opening it again goes on with the same reader and edited customers.
  const [isOpen, setIsOpen] = useState(true);
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [notice, setNotice] = useState("");
  const { customers, history, reader } = shop;
  // Keeps the history and the reader, so the sales of a deleted customer stay in the history.
  const show = (next: readonly CustomerRecord[]) => setShop({ ...shop, customers: next });
  return (
    <Section title="Página de clientes">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Cantidad de clientes"
          value={customers.length}
          onChange={(count) => setShop(createShop(count))}
          options={SIZES}
        />
        <QuorviSwitch
          label="Restaurante"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurantMode(target.checked)}
        />
        <QuorviSecondaryButton onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? "Cerrar la página" : "Abrir la página"}
        </QuorviSecondaryButton>
        <output aria-label="Aviso de la página de clientes" className="text-muted">
          {notice}
        </output>
      </div>
      {isOpen && (
        <div className="h-160 overflow-hidden rounded-card border border-line">
          <CustomersPage
            activeStoreId="store"
            storeName="Panadería La Espiga"
            customersOnDevice="whole"
            historyOnDevice="whole"
            isMaster={true}
            activeCustomers={customers}
            readAllCustomers={async () => customers}
            history={history}
            reader={reader}
            selectedProfile={ADMINISTRATOR}
            restaurantMode={restaurantMode}
            customerFocus={null}
            showNotification={setNotice}
            setConfirmDialog={({ action }) => action?.()}
            queueDelete={({ id }) => show(customers.filter((customer) => customer.id !== id))}
            onPersistCustomer={async (given) => {
              // A customer without an id matches nothing here and is therefore treated as new.
              const known = customers.find(({ id }) => id === given.id);
              // Given fields win over known ones, and fields that were not given survive: saving
              // c5 with only a new phone keeps its city and createdAt. The id comes last so that
              // an undefined one in the given data can't overwrite the fallback.
              const customer = { ...known, ...given, id: given.id ?? "new" };
              // A known customer is replaced in place, which keeps the order of the list; a new
              // one goes to the end.
              show(known ? customers.map((row) => (row === known ? customer : row)) : [...customers, customer]);
              return customer;
            }}
            onOpenOrder={({ id }) => setNotice(`Pedido: ${id}`)}
            {...NOTHING_AROUND}
          />
        </div>
      )}
    </Section>
  );
}

/**
 * Callbacks of the page that have no effect here. Being outside the component, they keep their
 * identity between renders.
 */
const NOTHING_AROUND = {
  async onPersistCustomers() {},
  onCloudRecordsWritten() {},
  onAuthorizationRequested() {},
  onFocusAnswered() {},
  onCustomerChosen() {},
  onBackToSource: () => false,
};

/**
 * createShop picks from these lists with the fixed divisors 9 and 7, which are their lengths. A
 * name added here is never picked until the divisor changes too, and a removed one leaves
 * undefined in some names.
 */
const FIRST_NAMES = ["María Fernanda", "José", "Ana", "Ñusta", "Luis", "Ángela", "Pedro", "Marta", "Óscar"];
const LAST_NAMES = ["Pérez", "Gómez", "Rodríguez de los Ángeles", "Rincón", "Díaz", "Núñez", "Ruiz"];
const SALES_PER_CUSTOMER = 2.5;

interface Shop {
  customers: readonly CustomerRecord[];
  history: StoreHistory;
  reader: CustomerReader;
}

/** Creates a shop in which everybody buys a few times, and each third sale has no customer. */
function createShop(count: number): Shop {
  const customers = Array.from({ length: count }, (_, number): CustomerRecord => {
    // Mixes the order, as customers come over the years.
    const mixed = (number * 7_919) % 20_011;
    // For number 2, mixed is 15,838: 15,838 % 9 is 7, 15,838 % 7 is 4 and 1,979 % 7 is 5, which
    // gives "Marta Díaz Núñez". The shift makes the second surname depend on other bits than the
    // first.
    const name = `${FIRST_NAMES[mixed % 9]} ${LAST_NAMES[mixed % 7]} ${LAST_NAMES[(mixed >> 3) % 7]}`;
    return {
      id: `c${number}`,
      storeId: "store",
      name,
      phone: `3${mixed}${number}`,
      document: `${52_000_000 + mixed}`,
      city: "Bogotá",
      createdAt: new Date(Date.now() - number * 3_600_000).toISOString(),
    };
  });
  // 30 customers give 75 sales, 170 seconds apart with the newest first. Sale 4 belongs to c4 (124
  // % 30) and sale 3 has an empty customerId. With a count of 0 no sale is created, so the
  // remainder by 0 is never computed.
  const sales = Array.from({ length: count * SALES_PER_CUSTOMER }, (_, number) => ({
    id: `v${number}`,
    orderNumber: `QV-${number}`,
    total: 4_000,
    paymentMethod: "Efectivo",
    date: new Date(Date.now() - number * 170_000).toISOString(),
    items: [{ id: "pan", name: "Pan aliñado", price: 1_000, quantity: 4 }],
    customerId: number % 3 ? `c${(number * 31) % count}` : "",
  }));
  // Takes the place of c0, so the list keeps its length: 30 means this one and 29 others. An empty
  // shop doesn't have it either.
  const general: CustomerRecord = { id: "general", storeId: "store", name: "General", isGeneralCustomer: true };
  return {
    customers: count ? [general, ...customers.slice(1)] : [],
    history: { orders: [], sales, layaways: [] },
    reader: createCustomerReader(),
  };
}
