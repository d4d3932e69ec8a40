/*
 * Shows the total that can be taken out and, below it, the share that belongs to profit or to
 * capital. The chosen view drives the labels, the colours, the amount and what the two links at
 * the bottom open, so these can't drift apart. Figures appear as soon as something is known, while
 * withdrawing waits until everything is.
 */
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import type { FinancePanel } from "../financePanel";
import { useAvailableBalanceView } from "../viewChoices";
import { Amount } from "./Amount";
import { CardLink } from "./CardLink";

/**
 * Each pair holds a short label and a full one. The segmented control uses the full label for the
 * selected view and the short one for the other: a shop looking at profit sees "Ganancias
 * disponibles" next to "Capital". The full label also names the section for screen readers.
 */
const LABELS = {
  shop: { profit: ["Ganancias", "Ganancias disponibles"], capital: ["Capital", "Capital disponible"] },
  restaurant: { profit: ["Utilidad", "Utilidad disponible"], capital: ["Capital", "Capital operativo"] },
} as const;

/**
 * The keys must match the values of the view, because the class names are looked up by it
 * directly.
 */
const GROUNDS = {
  profit: "bg-good text-app dark:bg-good-ground dark:text-good",
  capital: "bg-ink text-app dark:bg-surface dark:text-ink",
};

/** Shows how much the owner can take out, of the profit or of the capital. */
export function AvailableBalanceCard({ panel: { shell, figures, show } }: { panel: FinancePanel }) {
  const [view, setView] = useAvailableBalanceView();
  const { restaurantMode } = shell.settings;
  const labels = LABELS[restaurantMode ? "restaurant" : "shop"];
  // Picked even while nothing is known yet. The markup passes undefined to Amount in that case, so
  // an unfinished number never reaches the screen.
  const amount = view === "capital" ? figures.availableCapital : figures.availableProfit;
  const isKnown = figures.known !== "nothing";
  return (
    <section
      aria-label={labels[view][1]}
      className={`flex flex-col gap-3 rounded-card border border-line p-4 ${GROUNDS[view]}`}
    >
      <p className="flex justify-between gap-3 text-small tabular-nums">
        {restaurantMode ? "Disponible total:" : "Total:"}
        <span className="font-semibold">
          <Amount>{isKnown ? figures.totalAvailable : undefined}</Amount>
        </span>
      </p>
      <QuorviSegmentedControl
        aria-label="Saldo disponible"
        value={view}
        onChange={setView}
        options={(["profit", "capital"] as const).map((value) => ({
          value,
          label: labels[value][value === view ? 1 : 0],
        }))}
      />
      <ResponsiveNumber className="font-bold text-amount tabular-nums">
        <Amount>{isKnown ? amount : undefined}</Amount>
      </ResponsiveNumber>
      {/* Until the accounts are known, a withdrawal couldn't name the one it comes from. */}
      <QuorviSecondaryButton disabled={figures.known !== "all"} onClick={() => show({ withdrawalForm: view })}>
        Retirar
      </QuorviSecondaryButton>
      <CardLink onClick={() => show({ withdrawals: view })}>ver historial de retiros</CardLink>
    </section>
  );
}
