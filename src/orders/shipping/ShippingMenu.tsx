/*
 * Renders the shipping button and the menu under it. Opening passes a network check first; the
 * entries are then put together from the pending guides, the availability of the portal and the
 * profile's rights. Choosing one hands the desk to a function of `shippingViews`, so the menu
 * itself changes no shipping state.
 */
import { ClipboardList, PackageSearch, Printer, Truck, Wallet } from "lucide-react";
import { useStore } from "zustand";
import { canOpenShippingWallet } from "../../shipping/account/accountRights";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import { placeUnderButton } from "../../ui/menu/placeUnderButton";
import { useDropdown } from "../../ui/menu/useDropdown";
import { usePendingGuides } from "./printing/pendingGuides";
import type { ShippingDesk } from "./shippingDesk";
import { openGuidePrinting, openPortal, openShippingInfo, requireNetwork } from "./shippingViews";

/** What the store does at 99Envios for all its parcels together. */
export function ShippingMenu({ desk }: { desk: ShippingDesk }) {
  const { box, isOpen, toggle, close } = useDropdown({ id: "orders:shipping-menu", label: "Envios" });
  return (
    <div ref={box} className="flex grow">
      <QuorviSecondaryButton
        icon={Truck}
        aria-label="Acciones 99Envios"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={() => {
          // The order matters: an open menu closes without asking for the network, and a closed
          // one opens only if `requireNetwork` agrees.
          if (isOpen || requireNetwork(desk)) toggle();
        }}
        className="grow px-3! max-sm:px-2!"
      >
        Envios
      </QuorviSecondaryButton>
      {isOpen && (
        <FloatingMenu aria-label="Acciones 99Envios" place={placeUnderButton} className="w-72">
          <ShippingEntries desk={desk} onClose={close} />
        </FloatingMenu>
      )}
    </div>
  );
}

/**
 * Mounted only while the menu is open, so the pending guides and the profile are followed just for
 * that time.
 */
function ShippingEntries({ desk, onClose }: { desk: ShippingDesk; onClose: () => void }) {
  const profile = useStore(desk.shell, ({ settings }) => settings.selectedProfile);
  // Both groups count towards the entry: 2 ready and 3 awaiting read "5 por gestionar". With none
  // it reads 0 and the entry stays.
  const { ready, awaiting } = usePendingGuides(desk);
  const printing: MenuEntry = {
    label: "Imprimir guias pendientes",
    description: `${ready.length + awaiting.length} por gestionar`,
    icon: Printer,
    open: () => openGuidePrinting(desk),
  };
  // Without a portal the menu still offers printing, which comes first in either case.
  const portal = hasPortal ? listPortalEntries(desk, canOpenShippingWallet(profile)) : [];
  return <MenuEntries entries={[printing, ...portal]} onClose={onClose} />;
}

const PORTAL = "Portal oficial 99Envios";

/**
 * Builds the portal entries in the order shown. The wallet is left out altogether, not disabled,
 * when the profile has no right to it; otherwise it comes last.
 */
function listPortalEntries(desk: ShippingDesk, mayOpenWallet: boolean): MenuEntry[] {
  const wallet: MenuEntry = {
    label: "Ver saldo de contra entrega",
    description: PORTAL,
    icon: Wallet,
    open: () => openPortal(desk, portalAddresses.wallet),
  };
  return [
    {
      label: "Ver Guias en 99envios",
      description: PORTAL,
      icon: PackageSearch,
      open: () => openPortal(desk, portalAddresses.shipments),
    },
    {
      label: "Solicitar recogida",
      description: PORTAL,
      icon: Truck,
      // Pickup and manifests go by way of an information dialog, while shipments and the wallet
      // open their portal address directly.
      open: () => openShippingInfo(desk, "pickup"),
    },
    {
      label: "Generar manifiestos",
      description: "Manifiesto general",
      icon: ClipboardList,
      open: () => openShippingInfo(desk, "manifest"),
    },
    ...(mayOpenWallet ? [wallet] : []),
  ];
}
