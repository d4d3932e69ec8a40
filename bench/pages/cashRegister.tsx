/*
 * Shows the sale screen of a shop with 500 closed shifts and 50,000 sales in memory, below two
 * buttons that change its data. `Turno` adds an open shift to the list or takes it away again, and
 * `Venta` appends a sale to that shift. `Till` holds both as state and lays them over the data of
 * the test shell, so each press hands the screen a different large list.
 */
import "../../src/ui/theme.css";
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { QuorviLanguageProvider } from "../../src/core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../src/core/rules/profiles";
import { PosSaleScreen } from "../../src/pos/PosSaleScreen";
import { createTestShell } from "../../src/pos/testing/posShell";
import { BackLayerProvider } from "../../src/ui/backLayer/BackLayerProvider";

const luis: TeamProfile = { id: "luis", name: "Luis", role: "sales", storeId: "store", permissions: [] };
const TURNS = 500;
const DAY_MS = 86_400_000;

/** The shifts of many years. In `turns`, the last one is still open. */
const closedTurns = Array.from({ length: TURNS }, (_, number) => ({
  id: `turn-${number}`,
  storeId: "store",
  profileId: "luis",
  status: "closed",
  actualCash: 50_000,
  endTime: new Date(1_700_000_000_000 + number * DAY_MS).toISOString(),
}));
/**
 * It shares the store and the profile with the closed shifts, but has a `baseAmount` in place of
 * their counted cash and end time.
 */
const openTurn = { id: "open", storeId: "store", profileId: "luis", status: "open", baseAmount: 50_000 };
const turns = [...closedTurns, openTurn];
const createSale = (number: number, shiftId: string) => {
  return { id: `sale-${number}`, storeId: "store", shiftId, total: 37_000, paymentMethod: "Efectivo" };
};
/**
 * Every 500th sale belongs to the open shift, which makes 100 of them. Sale 501 goes to `turn-1`
 * and sale 1000 to the open shift, so `turn-0` has none.
 */
const soldBefore = Array.from({ length: 50_000 }, (_, number) =>
  createSale(number, number % TURNS ? `turn-${number % TURNS}` : openTurn.id),
);

/**
 * Created once outside the component, so these objects stay the same from one render to the next.
 */
const { data, settings, actions } = createTestShell({ settings: { cashierMode: true, selectedProfile: luis } });

/** Two buttons replace the cloud and the cart. */
function Till() {
  const [isOpen, setIsOpen] = useState(false);
  // The length of the list numbers the next sale: the first press adds `sale-50000`, right after
  // `sale-49999`. `concat` makes a new array, without which React would see no change.
  const [storeSales, setStoreSales] = useState(soldBefore);
  // Both lists exist beforehand, so opening and closing the shift only swaps one array for
  // another.
  const shifts = isOpen ? turns : closedTurns;
  return (
    <div className="grid h-dvh grid-rows-[auto_minmax(0,1fr)]">
      <div className="flex gap-4">
        <button type="button" onClick={() => setIsOpen(!isOpen)}>
          Turno
        </button>
        <button
          type="button"
          onClick={() => setStoreSales(storeSales.concat(createSale(storeSales.length, openTurn.id)))}
        >
          Venta
        </button>
      </div>
      <PosSaleScreen shell={{ data: { ...data, storeSales, shifts }, settings, actions }} draftScope="bench" />
    </div>
  );
}

const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");
createRoot(root).render(
  <QuorviLanguageProvider>
    <BackLayerProvider>
      <Till />
    </BackLayerProvider>
  </QuorviLanguageProvider>,
);
