import { HandCoins, Receipt } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import type { FinancePanel } from "../financePanel";

export function FinanceHeader({ panel: { shell, show } }: { panel: FinancePanel }) {
  const { restaurantMode } = shell.settings;
  const { onOpenRestaurantAccounts } = shell.actions;
  return (
    <header className="flex flex-wrap items-center gap-2">
      <div className="min-w-0 flex-[1_1_9rem]">
        <h1 className="font-semibold text-title">{restaurantMode ? "Caja y resultados" : "Panel Financiero"}</h1>
        <p className="text-muted text-small">
          {restaurantMode ? "Cobros, utilidad y operación del restaurante" : "Año en curso"}
        </p>
      </div>
      {restaurantMode && onOpenRestaurantAccounts && (
        <QuorviSecondaryButton icon={Receipt} onClick={onOpenRestaurantAccounts}>
          Cuentas abiertas
        </QuorviSecondaryButton>
      )}
      <ActionsMenu
        id="finance:menu"
        label="Abrir menú de Finanzas"
        entries={[
          {
            label: restaurantMode ? "Deudas y cuentas por cobrar" : "Deudas",
            icon: HandCoins,
            open: () => show({ debts: true }),
          },
        ]}
      />
    </header>
  );
}
