import { Download, FileText, PackagePlus, ScanLine, Truck, UserPlus } from "lucide-react";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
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
    <header className="flex items-start gap-2">
      <div className="min-w-0 flex-1">
        <p className="text-muted text-small">{texts.eyebrow}</p>
        <h1 className="flex items-center gap-2 font-semibold text-title">
          <Truck size={21} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
          {texts.title}
        </h1>
        <p className="max-w-prose text-muted text-small">{texts.description}</p>
      </div>
      <ActionsMenu id="suppliers:menu" label={texts.actionsAriaLabel} entries={entries} />
    </header>
  );
}
