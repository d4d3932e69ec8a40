/*
 * Frames the carousel of accounts with a heading and a button that opens the form for a new
 * account. How much of it appears depends on how far the figures are known, so accounts can be
 * shown before the calculation is complete.
 */
import { Plus } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import { AccountsCarousel } from "../carousel/AccountsCarousel";
import type { FinancePanel } from "../financePanel";

export function AccountsSection({ panel }: { panel: FinancePanel }) {
  // The two conditions below overlap on purpose of display: at "nothing" there is only the
  // spinner, at "all" only the carousel, and at a value in between both appear together.
  const { known } = panel.figures;
  return (
    <section aria-label="Saldos financieros" className="flex flex-col gap-3">
      <div className="flex items-center gap-2">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold">Saldos financieros</h2>
          <p className="text-muted text-small">Desliza para ver cada cuenta.</p>
        </div>
        <QuorviSecondaryButton icon={Plus} onClick={() => panel.show({ walletAccount: "new" })}>
          Cuenta
        </QuorviSecondaryButton>
      </div>
      {known !== "nothing" && <AccountsCarousel panel={panel} />}
      {known !== "all" && (
        <p role="status" className="flex items-center justify-center gap-2 py-2 text-muted text-small">
          <QuorviLoadingSpinner size={16} /> Cargando cuentas...
        </p>
      )}
    </section>
  );
}
