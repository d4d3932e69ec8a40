import { type ComponentType, type CSSProperties, useState } from "react";
import { getContrastTextColor } from "../src/core/rules/colours";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Approvals } from "./approvals";
import { CashRegister } from "./cashRegister";
import { CatalogReading } from "./catalogReading";
import { Choices, Fields, MainButtons, NumbersAndDates } from "./controls";
import { CreditSales } from "./credit";
import { CustomersOfAStore } from "./customersPage";
import { DeviceAccess } from "./deviceAccess";
import { Discounts } from "./discounts";
import { FinancesOfAStore } from "./financePage";
import { FormAnswers } from "./formAnswers";
import { ReorderableRows, SwipeableFilters } from "./gestures";
import { InventoryList } from "./inventoryList";
import { InvoiceReading } from "./invoiceReading";
import { InvoiceScanner } from "./invoiceScanner";
import { ManualSale } from "./manualSale";
import { NavigationBars } from "./navigationBars";
import { LongPressRows, Notices, Texts } from "./notices";
import { OrderCancellation } from "./orderCancellation";
import { OrderCards } from "./orderCards";
import { OrderEdits } from "./orderEdits";
import { OrderReceipts } from "./orderReceipts";
import { OrdersOfAStore } from "./ordersPage";
import { Payment } from "./payment";
import { PendingChanges } from "./pendingChanges";
import { Pictures } from "./pictures";
import { ProductEditor } from "./productEditor";
import { ProductPhotos } from "./productPhotos";
import { Quotations } from "./quotation";
import { Receipts } from "./receipts";
import { RichTexts } from "./richText";
import { SaleProducts } from "./saleProducts";
import { SalesDay } from "./salesDay";
import { SavedCarts } from "./savedCarts";
import { Scanners } from "./scanner";
import { Team } from "./team";
import { Windows } from "./windows";

const COLOURS = [
  { value: "", label: "Sin color" },
  { value: "#0f766e", label: "Verde" },
  { value: "#000000", label: "Negro" },
  { value: "#fde047", label: "Amarillo" },
];

const smallSections = {
  MainButtons,
  Fields,
  NumbersAndDates,
  Choices,
  Windows,
  Pictures,
  RichTexts,
  ProductPhotos,
  Scanners,
  Receipts,
  OrderReceipts,
  OrderCancellation,
  FormAnswers,
  OrderEdits,
  Notices,
  Texts,
  LongPressRows,
  ReorderableRows,
  SwipeableFilters,
  InvoiceReading,
  CatalogReading,
};
const wideSections = {
  SaleProducts,
  SalesDay,
  OrderCards,
  OrdersOfAStore,
  CustomersOfAStore,
  FinancesOfAStore,
  InventoryList,
  InvoiceScanner,
  ManualSale,
  CashRegister,
  Discounts,
  SavedCarts,
  CreditSales,
  Payment,
  Quotations,
  ProductEditor,
  NavigationBars,
  DeviceAccess,
  Team,
  Approvals,
  PendingChanges,
};
export type KitSection = keyof typeof smallSections | keyof typeof wideSections;

/** `?only=Windows,Payment` shows these alone. */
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
