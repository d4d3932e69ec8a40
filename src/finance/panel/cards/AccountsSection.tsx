import { Plus } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { AccountsCarousel } from "../carousel/AccountsCarousel";
import type { FinancePanel } from "../financePanel";

export function AccountsSection({ panel }: { panel: FinancePanel }) {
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
      <AccountsCarousel panel={panel} />
    </section>
  );
}
