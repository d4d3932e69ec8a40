import { useState } from "react";
import type { TeamProfile } from "../src/core/rules/profiles";
import type { AuthorizationLog } from "../src/customers/authorizations/authorizationLog";
import { PosTopBar } from "../src/pos/layout/PosTopBar";
import { CashOpeningScreen } from "../src/pos/register/CashOpeningScreen";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { PosSaleProvider } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const luis: TeamProfile = { id: "luis", name: "Luis", role: "sales", storeId: "store", permissions: [] };
const own = { storeId: "store", profileId: "luis" };
const lastClose = { ...own, id: "1", status: "closed", endTime: "2026-01-10T20:00:00.000Z", actualCash: 1_120_000 };
const openTurn = { ...own, id: "2", status: "open", baseAmount: 1_120_000 };
const sales = [
  { id: "1", shiftId: "2", paymentMethod: "Efectivo", total: 347_900 },
  { id: "2", shiftId: "2", paymentMethod: "Tarjeta", total: 82_000 },
];

/** Creates a request about the base that the last closing left, so that the answer is shown without typing. */
const ask = (status: AuthorizationLog["status"]): AuthorizationLog => ({
  ...own,
  id: status,
  type: "cash_base_difference",
  profileName: "Luis",
  status,
  description: "",
  date: "",
  requestedBase: 1_120_000,
  expectedBase: 1_120_000,
});

const STATES = {
  "Primer turno": {},
  "Después de un cierre": { shifts: [lastClose] },
  "Base en espera": { shifts: [lastClose], authorizationLogs: [ask("pending")] },
  "Base autorizada": { shifts: [lastClose], authorizationLogs: [ask("approved")] },
  "Turno abierto": { shifts: [lastClose, openTurn], storeSales: sales },
};
type State = keyof typeof STATES;
const OPTIONS = (Object.keys(STATES) as State[]).map((state) => ({ value: state, label: state }));

/** A cashier's shift at the till, from the base to the count. */
export function CashRegister() {
  const [sale] = useState(() => createPosSaleStore());
  const [state, setState] = useState<State>("Turno abierto");
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [notice, setNotice] = useState("");
  const shell = createTestShell({
    data: STATES[state],
    settings: { cashierMode: true, selectedProfile: luis, restaurantMode },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Turnos de caja">
        <QuorviSegmentedControl label="Turno" options={OPTIONS} value={state} onChange={setState} />
        <QuorviSwitch
          label="Caja de restaurante"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurantMode(target.checked)}
        />
        {state === "Turno abierto" ? <PosTopBar /> : <CashOpeningScreen key={state} />}
        <output aria-label="Aviso de la caja" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}
