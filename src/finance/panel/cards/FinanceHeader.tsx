/*
 * Renders the head of the finance page, with wording that depends on whether the store runs in
 * restaurant mode. Its actions are a menu that leads to the debts and, for some restaurants, a
 * shortcut to the open accounts.
 */
import { HandCoins, Receipt, Wallet } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import { PageHead } from "../../../ui/PageHead";
import type { FinancePanel } from "../financePanel";

export function FinanceHeader({ panel: { shell, show } }: { panel: FinancePanel }) {
  const { restaurantMode } = shell.settings;
  // May be absent, so the button needs both restaurant mode and this action. Without the second
  // check, a restaurant could get a button that does nothing.
  const { onOpenRestaurantAccounts } = shell.actions;
  return (
    <PageHead
      data-quorvi-page-head="menu"
      icon={Wallet}
      title={restaurantMode ? "Caja y resultados" : "Panel Financiero"}
      text={restaurantMode ? "Cobros, utilidad y operación del restaurante" : "Año en curso"}
      actions={
        <>
          {restaurantMode && onOpenRestaurantAccounts && (
            <QuorviSecondaryButton icon={Receipt} onClick={onOpenRestaurantAccounts} className="grow">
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
                // Opens the same debts view in both modes; only the label differs.
                open: () => show({ debts: true }),
              },
            ]}
          />
        </>
      }
    />
  );
}
