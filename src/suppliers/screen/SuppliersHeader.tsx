import { Download, FileText, PackagePlus, ScanLine, Truck, UserPlus } from "lucide-react";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { PageHead } from "../../ui/PageHead";
import type { SuppliersPanel } from "./suppliersPanel";

export function SuppliersHeader({ panel: { shell, texts, show } }: { panel: SuppliersPanel }) {
  const scanner: MenuEntry = {
    label: "Escaner inteligente de facturas",
    icon: ScanLine,
    open: () => show({ scanner: true }),
  };
  const entries: MenuEntry[] = [
    ...(shell.settings.invoiceScannerEnabled ? [scanner] : []),
    { label: texts.purchaseMenuAction, icon: PackagePlus, open: () => show({ purchase: { supplierId: "" } }) },
    { label: "Guardar factura sin proveedor", icon: FileText, open: () => show({ standaloneInvoice: true }) },
    { label: "Descargar facturas por periodo", icon: Download, open: () => show({ invoicePeriod: true }) },
    { label: "Nuevo proveedor", icon: UserPlus, open: () => show({ editor: "new" }) },
  ];
  return (
    <PageHead
      over={texts.eyebrow}
      icon={Truck}
      title={texts.title}
      text={texts.description}
      actions={<ActionsMenu id="suppliers:menu" label={texts.actionsAriaLabel} entries={entries} />}
    />
  );
}
