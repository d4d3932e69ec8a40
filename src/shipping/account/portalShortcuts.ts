import { Banknote, ClipboardList, FileText, History, Truck } from "lucide-react";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { portalAddresses } from "./portalAddresses";

interface PortalShortcut extends Pick<MenuEntry, "label" | "icon"> {
  address: string;
  /** What to do on the page, when that isn't obvious there. */
  notice?: string;
  /** True for pages that only people with access to the store's money may open. */
  isWallet?: boolean;
}

export const envios99PortalShortcuts: readonly PortalShortcut[] = [
  { label: "Retirar", icon: Banknote, address: portalAddresses.withdrawals, isWallet: true },
  { label: "Historial de envios", icon: History, address: portalAddresses.shipments },
  { label: "Ver guias", icon: FileText, address: portalAddresses.shipments },
  {
    label: "Genera manifiesto",
    icon: ClipboardList,
    address: portalAddresses.shipments,
    notice:
      'Para generar el manifiesto, baja en 99Envios, busca el boton "Manifiesto general" y completa el formulario.',
  },
  { label: "Recoleccion", icon: Truck, address: portalAddresses.pickups },
];
