import { type Ref, useRef, useState } from "react";
import { useQuorviLanguage } from "../src/core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../src/core/rules/accountRecords";
import { MobileBottomNav } from "../src/shell/layout/bottomBar/MobileBottomNav";
import { useBottomBarEditor } from "../src/shell/layout/bottomBar/useBottomBarEditor";
import { SideMenuItem } from "../src/shell/layout/menu/SideMenuItem";
import { SideMenuNav } from "../src/shell/layout/menu/SideMenuNav";
import { buildSideMenuItems } from "../src/shell/layout/menu/sideMenuItems";
import { useMenuDrawer } from "../src/shell/layout/menu/useMenuDrawer";
import { useMenuOrder } from "../src/shell/layout/menu/useMenuOrder";
import type { MenuReorderActions } from "../src/shell/layout/menu/useMenuReorder";
import type { PendingWork } from "../src/shell/layout/pendingWork";
import { setNotification, useNotices } from "../src/shell/services/notices";
import { mergeRowsIntoState, useCollections } from "../src/shell/state/collections";
import { setIsMobileMenuOpen, useNavigation } from "../src/shell/state/navigation";
import { useOpenStore } from "../src/shell/state/openStore";
import { useSession } from "../src/shell/state/session";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { TopBanner } from "../src/ui/feedback/TopBanner";
import { Section } from "./Section";

const SHOP: StoreRecord = {
  id: "kit",
  name: "Café Alma",
  catalogEnabled: true,
  importsEnabled: true,
  fiadosEnabled: true,
  internalChatEnabled: true,
};
const RESTAURANT: StoreRecord = { ...SHOP, businessType: "restaurant", restaurant: { enabled: true } };

const PROFILES = {
  master: { id: "kit-master", name: "Ana", role: "master", storeId: "kit", isOwner: true },
  seller: { id: "kit-seller", name: "Luis", role: "seller", storeId: "kit" },
} as const;

const PENDING: PendingWork = {
  orders: 3,
  customOrders: 0,
  dueCredits: 2,
  adminRequests: 1,
  buyersInbox: 1,
  lowStockProducts: 0,
};

useCollections.setState({ stores: [SHOP] });
useSession.setState({
  authUser: { uid: "kit", email: null, displayName: null, isAnonymous: false },
  activeStoreId: "kit",
  selectedProfile: PROFILES.master,
});

/** Stores the bar only on this page, after a delay like that of the cloud. */
async function saveOnPage(storeId: string, mobileNavItems: readonly string[]): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, 600));
  mergeRowsIntoState("stores", [{ id: storeId, mobileNavItems }]);
}

export function NavigationBars() {
  const { translate } = useQuorviLanguage();
  const { store, profile, flags } = useOpenStore();
  const [compact, setCompact] = useState(false);
  const [hasBottomBar, setHasBottomBar] = useState(false);
  const menuActionsRef = useRef<MenuReorderActions>(null);
  const input = { flags, store, profile, pending: PENDING, translate };
  const bar = useBottomBarEditor(input, saveOnPage);
  const { notification } = useNotices();
  return (
    <Section title="Navegación">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Tipo de negocio"
          value={flags.restaurantMode ? "restaurant" : "shop"}
          onChange={(kind) => useCollections.setState({ stores: [kind === "shop" ? SHOP : RESTAURANT] })}
          options={[
            { value: "shop", label: "Tienda" },
            { value: "restaurant", label: "Restaurante" },
          ]}
        />
        <QuorviSegmentedControl
          aria-label="Perfil"
          value={flags.sellerMode ? "seller" : "master"}
          onChange={(role: "master" | "seller") => useSession.setState({ selectedProfile: PROFILES[role] })}
          options={[
            { value: "master", label: "Administradora" },
            { value: "seller", label: "Vendedor" },
          ]}
        />
        <QuorviSwitch label="Menú angosto" checked={compact} onChange={({ target }) => setCompact(target.checked)} />
        <QuorviSwitch
          label="Barra inferior"
          checked={hasBottomBar}
          onChange={({ target }) => setHasBottomBar(target.checked)}
        />
        <QuorviSecondaryButton onClick={() => setIsMobileMenuOpen(true)}>Abrir el menú</QuorviSecondaryButton>
      </div>
      <Column
        items={buildSideMenuItems({ ...input, isDeveloper: false })}
        compact={compact}
        menuActionsRef={menuActionsRef}
      />
      {hasBottomBar && (
        <MobileBottomNav
          bar={bar}
          canManageStoreSettings={flags.canManageStoreSettings}
          canOpenAdministration={flags.canOpenAdministration}
          pendingAdminCount={PENDING.adminRequests}
          menuActionsRef={menuActionsRef}
        />
      )}
      <TopBanner notification={notification} onClose={() => setNotification(null)} />
    </Section>
  );
}

interface ColumnProps {
  items: ReturnType<typeof buildSideMenuItems>;
  compact: boolean;
  menuActionsRef: Ref<MenuReorderActions>;
}

/** The menu as a column beside the page, or as a drawer on narrow screens. */
function Column({ items, compact, menuActionsRef }: ColumnProps) {
  const isOpen = useNavigation(({ isMobileMenuOpen }) => isMobileMenuOpen);
  const { orderedPrimaryMenuItems, adminMenuItem, persistMenuOrder } = useMenuOrder(items);
  const panel = useRef<HTMLElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  useMenuDrawer(panel, backdrop);
  return (
    <>
      {isOpen && (
        <div
          ref={backdrop}
          onPointerDown={() => setIsMobileMenuOpen(false)}
          className="fixed inset-0 z-219 bg-shade md:hidden"
        />
      )}
      <aside
        ref={panel}
        className={`z-220 flex flex-col border-line bg-surface transition-[width,translate] duration-200 max-md:fixed max-md:inset-y-0 max-md:left-0 max-md:border-r md:h-140 md:border ${isOpen ? "" : "max-md:invisible max-md:-translate-x-full"} ${compact ? "w-72 md:w-16" : "w-72"} low:overflow-y-auto low:overscroll-contain`}
      >
        <SideMenuNav
          orderedPrimaryMenuItems={orderedPrimaryMenuItems}
          persistMenuOrder={persistMenuOrder}
          compact={compact}
          actionsRef={menuActionsRef}
        />
        {adminMenuItem && (
          <div className="border-line border-t p-2">
            <SideMenuItem item={adminMenuItem} compact={compact} />
          </div>
        )}
      </aside>
    </>
  );
}
