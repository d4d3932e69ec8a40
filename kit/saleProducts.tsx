/*
 * Runs the product part of a sale against invented goods, with controls for the amount of stock
 * and for restaurant mode. The sale store holds the cart and which sheet is open, and the shell
 * carries inventory, settings and callbacks; both reach the panel, sheet and dialogs through one
 * provider. Notices and the cart are printed as text below, so the effect of each action can be
 * read on the page.
 */
import { useMemo, useState } from "react";
import { CartPromptDialogs } from "../src/pos/products/configurator/CartPromptDialogs";
import { ProductPanel } from "../src/pos/products/ProductPanel";
import { ProductSearchSheet } from "../src/pos/products/ProductSearchSheet";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { CodeReader } from "../src/pos/scanning/CodeReader";
import { PosSaleProvider, usePosSale } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";
import { type GoodsChoice, SALES, stockShelves } from "./saleGoods";

const GOODS: { value: GoodsChoice; label: string }[] = [
  { value: "none", label: "Ninguno" },
  { value: "one", label: "Uno" },
  { value: "shop", label: "Tienda" },
  { value: "large", label: "20.000" },
];

/**
 * The const assertion keeps the role as the literal "master" instead of widening it to string.
 */
const ADMINISTRATOR = { id: "ana", storeId: "store", name: "Ana", role: "master" } as const;

/** The products on the sale screen, with all the questions that they can raise. */
export function SaleProducts() {
  // The initializer function runs on the first render only, so the store and its cart survive
  // every later render. Choosing other goods does not create a new one.
  const [sale] = useState(() => createPosSaleStore());
  const [goods, setGoods] = useState<GoodsChoice>("shop");
  const [restaurantMode, setRestaurantMode] = useState(false);
  // On phones, products are only listed in the search.
  const [isWide] = useState(() => matchMedia("(min-width: 768px)").matches);
  const [notice, setNotice] = useState("");
  // Without the memo, each notice or switch would rebuild the 20,000 products of the large store
  // and hand the screen a new array, although the goods had not changed.
  const activeInventory = useMemo(() => stockShelves(goods), [goods]);
  // Built again on each render, so that the current goods and restaurant mode reach the screen.
  // State that must last belongs in the sale store or in the hooks above, not in here.
  const shell = createTestShell({
    data: { activeInventory, storeSales: SALES },
    // Without an inventory, the screen doesn't read typed codes, so that the scanners on this page get them.
    settings: { restaurantMode, selectedProfile: ADMINISTRATOR, inventoryEnabled: false },
    actions: { showNotification: setNotice, onOpenFullProductCreate: () => setNotice("Producto nuevo") },
  });
  // The search sheet, dialogs and code reader stand outside the section but inside the provider,
  // since they work on the same sale as the panel. The button opens the search merely by setting a
  // flag in the store.
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Productos de la venta">
        <div className="flex flex-wrap items-center gap-4">
          <QuorviSegmentedControl
            aria-label="Cantidad de productos"
            value={goods}
            onChange={setGoods}
            options={GOODS}
          />
          <QuorviSwitch
            label="Restaurante"
            checked={restaurantMode}
            onChange={({ target }) => setRestaurantMode(target.checked)}
          />
          <QuorviSecondaryButton onClick={() => sale.setState({ isProductSearchOpen: true })}>
            Abrir búsqueda
          </QuorviSecondaryButton>
        </div>
        {isWide && (
          <div className="h-[40rem] rounded-card border border-line bg-surface-2">
            <ProductPanel />
          </div>
        )}
        <CartSummary />
        <output aria-label="Aviso de la venta" className="text-muted">
          {notice}
        </output>
      </Section>
      <ProductSearchSheet />
      <CartPromptDialogs />
      <SaleDialogs />
      <CodeReader />
    </PosSaleProvider>
  );
}

/**
 * Has to be a component of its own: the hook reads the sale from the provider, which SaleProducts
 * renders and is therefore not inside of.
 */
function CartSummary() {
  const cart = usePosSale((state) => state.cart);
  // Filtering drops missing parts, so a line without a variant leaves no gap: "2 Arepa de maíz x 5
  // 4200". A price of 0 is dropped as well.
  return (
    <output aria-label="Carrito" className="tabular-nums">
      {cart
        .map(({ name, variantName, quantity, price }) => [quantity, name, variantName, price].filter(Boolean).join(" "))
        .join(" | ")}
    </output>
  );
}
