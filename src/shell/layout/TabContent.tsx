import { Lock, Wrench } from "lucide-react";
import { type ComponentType, lazy, memo, Suspense } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { isTabAvailable } from "../actions/leaveUnavailableTab";
import type { AccessFlags } from "../settings/accessFlags";
import type { TabId } from "../settings/tabIds";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { NoticeTab } from "./tabs/NoticeTab";

interface Page {
  /** Loaded when the page is opened for the first time. */
  Content: ComponentType;
  loadingText: string;
}

const pages: Partial<Record<TabId, Page>> = {
  pos: { Content: lazy(() => import("./tabs/PosTab")), loadingText: "Cargando ventas..." },
  orders: { Content: lazy(() => import("./tabs/OrdersTab")), loadingText: "Cargando pedidos..." },
  customOrders: { Content: lazy(() => import("./tabs/CustomOrdersTab")), loadingText: "Cargando encargos..." },
  inventory: { Content: lazy(() => import("./tabs/InventoryTab")), loadingText: "Cargando inventario..." },
  trends: { Content: lazy(() => import("./tabs/TrendsTab")), loadingText: "Cargando tendencias..." },
  crm: { Content: lazy(() => import("./tabs/CustomersTab")), loadingText: "Cargando clientes..." },
  fiados: { Content: lazy(() => import("./tabs/CreditsTab")), loadingText: "Cargando fiados..." },
  finances: { Content: lazy(() => import("./tabs/FinancesTab")), loadingText: "Cargando finanzas..." },
  admin: { Content: lazy(() => import("./tabs/AdminTab")), loadingText: "Cargando administración..." },
};

/** The chosen page. Each reads what it shows by itself, so that nothing else is drawn again when that changes. */
export const TabContent = memo(function TabContent() {
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const { flags } = useOpenStore();
  return (
    <main
      data-quorvi-active-tab={activeTab}
      className="min-w-0 flex-1 overflow-y-auto overscroll-contain pb-[calc(3.25rem+var(--quorvi-mobile-safe-bottom))] md:pb-(--quorvi-mobile-safe-bottom) in-[.quorvi-keyboard-open]:pb-0"
    >
      <OpenPage key={activeTab} tab={activeTab} flags={flags} />
    </main>
  );
});

function OpenPage({ tab, flags }: { tab: TabId; flags: AccessFlags }) {
  if (tab === "orders" && flags.restaurantMode && !flags.canUseOperations) return <RestrictedOperation />;
  if (!isTabAvailable(tab, flags)) return null;
  // Where people sit at tables, their orders have a page of their own.
  const page = tab === "orders" && flags.restaurantMode ? undefined : pages[tab];
  if (!page) return <NoticeTab icon={Wrench} title="Esta sección todavía no está disponible." />;
  return (
    <Suspense fallback={<ScreenLoading label={page.loadingText} />}>
      <page.Content />
    </Suspense>
  );
}

function RestrictedOperation() {
  return (
    <NoticeTab
      icon={Lock}
      title="Operación restringida"
      text="Este perfil no tiene permiso para ver mesas, cocina, cuentas o domicilios. Un administrador puede ajustar su función desde Equipo."
    >
      <QuorviSecondaryButton onClick={() => setActiveTab("restaurantHome")}>Volver al inicio</QuorviSecondaryButton>
    </NoticeTab>
  );
}
