/*
 * Draws the head that stays at the top of the debts page, with the way back, a button for a new
 * debt and a menu of further actions. Views such as the form, the lists and the contact book are
 * opened by passing a change to `panel.show`, while closing and refreshing are left to the caller.
 * The section of the panel decides the wording of the new-debt button and of the first list.
 */
import { BookUser, FilePlus, HandCoins, History, HousePlus, ListChecks, Plus, RefreshCw, Share2 } from "lucide-react";
import { BackButton } from "../../../ui/controls/BackButton";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../../ui/menu/MenuEntries";
import { PageHead } from "../../../ui/PageHead";
import { DEBT_MENU_PRIORITY } from "../DebtMenu";
import type { DebtPanel, DebtSyncStatus } from "../debtPanel";
import { requestDebtHomeShortcut } from "../files/requestDebtHomeShortcut";
import { openDebtTransferSelection } from "../files/TransferSelectionDialog";
import { useDebtTransferPicker } from "../files/useDebtTransferPicker";
import { debtSectionTexts } from "./sectionTexts";

interface DebtsHeaderProps {
  panel: DebtPanel;
  /** Null where the debts live on this device only. */
  sync: DebtSyncStatus | null;
  onRefresh: () => void;
  onClose: () => void;
}

export function DebtsHeader({ panel, sync, onRefresh, onClose }: DebtsHeaderProps) {
  // Enters the menu only where `sync` isn't null, as there is nothing to refresh for debts on this
  // device alone. It is disabled during a sync, so a second one can't be started from here.
  const refresh = { label: "Sincronizar", icon: RefreshCw, open: onRefresh, isDisabled: sync?.loading };
  // Serves as both label and tooltip, because the button shows nothing but a plus icon.
  const { create } = debtSectionTexts[panel.section];
  // The input and the function that the menu calls come from the same hook call and belong
  // together. The input is drawn beside the head rather than inside the menu, so it doesn't depend
  // on the menu being open.
  const { input, pickDebtTransferFile } = useDebtTransferPicker(panel);
  return (
    <div data-quorvi-finance-debts-header="true" className="sticky top-0 z-10 border-line border-b bg-app">
      <div className="mx-auto max-w-7xl px-3 pt-3 pb-2 sm:px-4 sm:pt-4">
        <PageHead
          over="Administración financiera"
          icon={HandCoins}
          title={panel.shell.restaurantMode ? "Deudas y cuentas por cobrar" : "Mapa de deudas"}
          back={<BackButton label="Volver a finanzas" onClick={onClose} />}
          actions={
            <>
              {/* Here it lies over no debt, wherever the list stands. */}
              <QuorviPrimaryButton
                icon={Plus}
                aria-label={create}
                title={create}
                onClick={() => panel.show({ form: "new" })}
                className="w-11 px-0"
              />
              <ActionsMenu
                id="finance:debt-options"
                priority={DEBT_MENU_PRIORITY}
                label="Opciones de deudas"
                entries={[...(sync ? [refresh] : []), ...listMenuEntries(panel, pickDebtTransferFile)]}
              />
            </>
          }
        />
        {input}
      </div>
    </div>
  );
}

/**
 * Built anew at each draw, so the labels follow the section and the callbacks hold the present
 * panel. The sync entry isn't made here, since it depends on the status; the caller puts it first.
 */
function listMenuEntries(panel: DebtPanel, pickDebtTransferFile: () => void): MenuEntry[] {
  const { section, show } = panel;
  return [
    {
      label: debtSectionTexts[section].list,
      icon: ListChecks,
      // The active list and the history share the `list` field, so showing one replaces the other.
      open: () => show({ list: "active" }),
    },
    { label: "Historial", icon: History, open: () => show({ list: "history" }) },
    { label: "Ver contactos", icon: BookUser, open: () => show({ contactBook: { contactId: "" } }) },
    { label: "Agregar a inicio", icon: HousePlus, open: () => requestDebtHomeShortcut(panel) },
    { label: "Compartir archivo de creditos", icon: Share2, open: () => openDebtTransferSelection(panel) },
    { label: "Añadir desde archivo", icon: FilePlus, open: pickDebtTransferFile },
  ];
}
