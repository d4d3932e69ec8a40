import { type ComponentType, type CSSProperties, lazy, useState } from "react";
import { getContrastTextColor } from "../src/core/rules/colours";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";

const COLOURS = [
  { value: "", label: "Sin color" },
  { value: "#0f766e", label: "Verde" },
  { value: "#000000", label: "Negro" },
  { value: "#fde047", label: "Amarillo" },
];

type Loaders<Name extends string> = { [Key in Name]: () => Promise<Record<Key, ComponentType>> };

/** Loads each section's code separately, since together they contain most of the application. */
function loadSections<Name extends string>(loaders: Loaders<Name>): Record<Name, ComponentType> {
  const sections = Object.keys(loaders).map((key) => {
    const name = key as Name;
    return [name, lazy(async () => ({ default: (await loaders[name]())[name] }))];
  });
  return Object.fromEntries(sections);
}

const smallSections = loadSections({
  MainButtons: () => import("./controls"),
  Fields: () => import("./controls"),
  NumbersAndDates: () => import("./controls"),
  Choices: () => import("./controls"),
  Windows: () => import("./windows"),
  Pictures: () => import("./pictures"),
  MarkedPhotos: () => import("./markedPhotos"),
  RichTexts: () => import("./richText"),
  ProductPhotos: () => import("./productPhotos"),
  Scanners: () => import("./scanner"),
  Receipts: () => import("./receipts"),
  OrderReceipts: () => import("./orderReceipts"),
  OrderCancellation: () => import("./orderCancellation"),
  FormAnswers: () => import("./formAnswers"),
  OrderEdits: () => import("./orderEdits"),
  Notices: () => import("./notices"),
  Texts: () => import("./notices"),
  LongPressRows: () => import("./notices"),
  ReorderableRows: () => import("./gestures"),
  SwipeableFilters: () => import("./gestures"),
  InvoiceReading: () => import("./invoiceReading"),
  CatalogReading: () => import("./catalogReading"),
  CatalogMetrics: () => import("./catalogMetrics"),
  CatalogCheckout: () => import("./catalogCheckout"),
  StoreCode: () => import("./storeCode"),
});
const wideSections = loadSections({
  PageHeads: () => import("./pageParts"),
  EmptyPlaces: () => import("./pageParts"),
  OpenedProducts: () => import("./openedProducts"),
  StorefrontOffers: () => import("./storefrontOffers"),
  CatalogTops: () => import("./catalogTops"),
  CatalogProducts: () => import("./catalogProducts"),
  AboutAStore: () => import("./buyersPhotos"),
  LargePhotos: () => import("./buyersPhotos"),
  SaleProducts: () => import("./saleProducts"),
  SalesDay: () => import("./salesDay"),
  OrderCards: () => import("./orderCards"),
  OrdersOfAStore: () => import("./ordersPage"),
  OperationsBoard: () => import("./restaurantBoard"),
  CustomersOfAStore: () => import("./customersPage"),
  FinancesOfAStore: () => import("./financePage"),
  InventoryList: () => import("./inventoryList"),
  InvoiceScanner: () => import("./invoiceScanner"),
  ManualSale: () => import("./manualSale"),
  CashRegister: () => import("./cashRegister"),
  Discounts: () => import("./discounts"),
  SavedCarts: () => import("./savedCarts"),
  CreditSales: () => import("./credit"),
  Payment: () => import("./payment"),
  ShippingPanels: () => import("./shippingPanel"),
  Quotations: () => import("./quotation"),
  ProductEditor: () => import("./productEditor"),
  NavigationBars: () => import("./navigationBars"),
  DeviceAccess: () => import("./deviceAccess"),
  Team: () => import("./team"),
  Approvals: () => import("./approvals"),
  PendingChanges: () => import("./pendingChanges"),
  StoreLayouts: () => import("./storeLayout"),
  StoreLooks: () => import("./storeLooks"),
});
export type KitSection = keyof typeof smallSections | keyof typeof wideSections;

/** `?only=Windows,Payment` shows just these sections. */
const only = new URLSearchParams(location.search).get("only")?.split(",");

function draw(sections: Record<string, ComponentType>) {
  const shown = Object.entries(sections).filter(([name]) => !only || only.includes(name));
  return shown.map(([name, Section]) => <Section key={name} />);
}

export function KitPage() {
  const [isDark, setIsDark] = useState(() => new URLSearchParams(location.search).has("dark"));
  const [colour, setColour] = useState("");
  const style = colour && {
    "--store-primary-color": colour,
    "--store-primary-contrast": getContrastTextColor(colour),
  };
  return (
    <div
      className={`quorvi-app-shell min-h-dvh bg-app text-ink ${isDark ? "quorvi-dark" : ""}`}
      style={(style || {}) as CSSProperties}
    >
      <main className="mx-auto flex max-w-6xl flex-col gap-6 p-4">
        <header className="flex flex-wrap items-center justify-between gap-4">
          <h1 className="font-bold text-title">Componentes</h1>
          <div className="flex flex-wrap items-center gap-4">
            <QuorviSegmentedControl
              aria-label="Color de la tienda"
              value={colour}
              onChange={setColour}
              options={COLOURS}
            />
            <QuorviSwitch label="Noche" checked={isDark} onChange={({ target }) => setIsDark(target.checked)} />
          </div>
        </header>
        <div className="grid gap-4 md:grid-cols-2 xl:grid-cols-3">{draw(smallSections)}</div>
        {draw(wideSections)}
      </main>
    </div>
  );
}
