import { useState } from "react";
import { QuickSaleForm } from "../src/pos/cart/manual/QuickSaleForm";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { PosSaleProvider } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/** The sale screen of a store without an inventory. */
export function ManualSale() {
  const [sale] = useState(() => createPosSaleStore());
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [notice, setNotice] = useState("");
  const shell = createTestShell({
    settings: { inventoryEnabled: false, restaurantMode },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Venta sin inventario">
        <QuorviSwitch
          label="Cobro de restaurante"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurantMode(target.checked)}
        />
        <QuickSaleForm />
        <output aria-label="Resultado del cobro" className="text-muted">
          {notice}
        </output>
      </Section>
    </PosSaleProvider>
  );
}
