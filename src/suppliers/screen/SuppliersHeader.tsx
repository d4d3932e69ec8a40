/*
 * Builds the head of the suppliers page: its title, its description and a menu of actions. The
 * entries do no work themselves. Each calls the panel's show with the editor or dialog to open,
 * and the panel's shell settings decide whether the scanner is among them.
 */
import { Download, FileText, PackagePlus, ScanLine, Truck, UserPlus } from "lucide-react";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { PageHead } from "../../ui/PageHead";
import { getScannerRights } from "../invoiceScanner/scannerRights";
import type { SuppliersPanel } from "./suppliersPanel";

/** The menu's entry for a new supplier. It is also offered when the store has none yet. */
export const getNewSupplierEntry = ({ show }: SuppliersPanel): MenuEntry => ({
  label: "Nuevo proveedor",
  icon: UserPlus,
  open: () => show({ editor: "new" }),
});

interface SuppliersHeaderProps {
  panel: SuppliersPanel;
  /** True when the page is in a window, which already shows the title. */
  isInWindow: boolean;
}

export function SuppliersHeader({ panel, isInWindow }: SuppliersHeaderProps) {
  const { shell, texts, show } = panel;
  const { invoiceScannerEnabled, actorProfile, restaurantMode } = shell.settings;
  // The store's setting and the rights of the acting profile must both allow the scanner. Either
  // one alone leaves the entry out.
  const hasScanner = invoiceScannerEnabled && getScannerRights(actorProfile, restaurantMode).openScanner;
  const scanner: MenuEntry = {
    label: "Escaner inteligente de facturas",
    icon: ScanLine,
    open: () => show({ scanner: true }),
  };
  // The order here is the order handed to the menu, with the scanner first when it is available. A
  // purchase begun from here has an empty supplierId, as no supplier is chosen yet.
  const entries: MenuEntry[] = [
    ...(hasScanner ? [scanner] : []),
    { label: texts.purchaseMenuAction, icon: PackagePlus, open: () => show({ purchase: { supplierId: "" } }) },
    { label: "Guardar factura sin proveedor", icon: FileText, open: () => show({ standaloneInvoice: true }) },
    { label: "Descargar facturas por periodo", icon: Download, open: () => show({ invoicePeriod: true }) },
    getNewSupplierEntry(panel),
  ];
  const menu = <ActionsMenu id="suppliers:menu" label={texts.actionsAriaLabel} entries={entries} />;
  // In a window, the eyebrow, icon and title are dropped, but the description and the same menu
  // remain.
  if (isInWindow) {
    return (
      <div className="flex items-start justify-between gap-3">
        <p className="max-w-prose text-muted text-small">{texts.description}</p>
        {menu}
      </div>
    );
  }
  return <PageHead over={texts.eyebrow} icon={Truck} title={texts.title} text={texts.description} actions={menu} />;
}
