import { Lock, Wrench } from "lucide-react";
import { memo, Suspense, useEffect } from "react";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lazyPage } from "../../ui/modal/lazyWindow";
import { NoticePage } from "../../ui/NoticePage";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { AccessFlags } from "../settings/accessFlags";
import { isTabAvailable } from "../settings/tabAccess";
import type { TabId } from "../settings/tabIds";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";

interface Page {
  /** The page. Its code is loaded when it opens, or before. */
  Content: ReturnType<typeof lazyPage>;
  loadingText: string;
  /** The text for a restaurant, if it differs. */
  restaurantLoadingText?: string;
}

const RESTAURANT_LOADING = "Cargando módulo de restaurante…";

const pages: Partial<Record<TabId, Page>> = {
  restaurantHome: { Content: lazyPage(() => import("./tabs/RestaurantHomeTab")), loadingText: RESTAURANT_LOADING },
  pos: { Content: lazyPage(() => import("./tabs/PosTab")), loadingText: "Cargando ventas..." },
  orders: { Content: lazyPage(() => import("./tabs/OrdersTab")), loadingText: "Cargando pedidos..." },
  customOrders: { Content: lazyPage(() => import("./tabs/CustomOrdersTab")), loadingText: "Cargando encargos..." },
  inventory: { Content: lazyPage(() => import("./tabs/InventoryTab")), loadingText: "Cargando inventario..." },
  suppliers: {
    Content: lazyPage(() => import("./tabs/SuppliersTab")),
    loadingText: "Cargando proveedores...",
    restaurantLoadingText: "Cargando compras e insumos...",
  },
  imports: { Content: lazyPage(() => import("./tabs/ImportsTab")), loadingText: "Cargando importaciones..." },
  trends: { Content: lazyPage(() => import("./tabs/TrendsTab")), loadingText: "Cargando tendencias..." },
  catalog: { Content: lazyPage(() => import("./tabs/CatalogTab")), loadingText: "Cargando catálogo..." },
  crm: { Content: lazyPage(() => import("./tabs/CustomersTab")), loadingText: "Cargando clientes..." },
  fiados: { Content: lazyPage(() => import("./tabs/CreditsTab")), loadingText: "Cargando fiados..." },
  finances: { Content: lazyPage(() => import("./tabs/FinancesTab")), loadingText: "Cargando finanzas..." },
  internalChat: { Content: lazyPage(() => import("./tabs/InternalChatTab")), loadingText: "Cargando chats..." },
  support: { Content: lazyPage(() => import("./tabs/SupportChatTab")), loadingText: "Cargando soporte..." },
  admin: { Content: lazyPage(() => import("./tabs/AdminTab")), loadingText: "Cargando administración..." },
  developer: { Content: lazyPage(() => import("./tabs/DeveloperTab")), loadingText: "Cargando panel..." },
};

/** A restaurant works with its orders elsewhere than a shop does. */
const operationsPage: Page = {
  Content: lazyPage(() => import("./tabs/OperationsTab")),
  loadingText: RESTAURANT_LOADING,
};

const getPage = (tab: TabId, { restaurantMode }: AccessFlags) =>
  tab === "orders" && restaurantMode ? operationsPage : pages[tab];

// The first page gets ready beside the layout around it, and not after that.
void pages[useNavigation.getState().activeTab]?.Content.loadAhead().catch(() => {});

/** The chosen page. Each reads what it shows by itself, so that nothing else is drawn again when that changes. */
export const TabContent = memo(function TabContent() {
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const { flags } = useOpenStore();
  return (
    <main
      // With a key of its own, each page begins at its top, however far the last one was scrolled.
      key={activeTab}
      data-quorvi-active-tab={activeTab}
      className="min-w-0 flex-1 overflow-y-auto overscroll-contain pb-[calc(52px+var(--quorvi-mobile-safe-bottom))] md:pb-(--quorvi-mobile-safe-bottom) in-[.quorvi-keyboard-open]:pb-0"
    >
      <OpenPage tab={activeTab} flags={flags} />
    </main>
  );
});

function OpenPage({ tab, flags }: { tab: TabId; flags: AccessFlags }) {
  if (tab === "orders" && flags.restaurantMode && !flags.canUseOperations) return <RestrictedOperation />;
  if (!isTabAvailable(tab, flags)) return null;
  const page = getPage(tab, flags);
  if (!page) return <NoticePage icon={Wrench} title="Esta sección todavía no está disponible." />;
  const loadingText = (flags.restaurantMode && page.restaurantLoadingText) || page.loadingText;
  return (
    <Suspense fallback={<ScreenLoading label={loadingText} />}>
      {/* Where its code can't be had, the till goes on. */}
      <page.Content onClose={() => setActiveTab("pos")} />
      <DailyPagesAhead flags={flags} />
    </Suspense>
  );
}

/** What a shop opens all day long, besides the till. */
const dailyPages = ["orders", "inventory", "finances"] as const;

/**
 * Loads the code of daily pages once the open one has its own. They come one by one, so that a tap in between is
 * answered.
 */
function DailyPagesAhead({ flags }: { flags: AccessFlags }) {
  useEffect(() => {
    let isShown = true;
    const load = async () => {
      for (const tab of dailyPages) {
        await waitForIdlePage(IDLE_PAGE);
        if (!isShown) return;
        // A page whose code can't be loaded now is loaded when it opens.
        if (isTabAvailable(tab, flags))
          await getPage(tab, flags)
            ?.Content.loadAhead()
            .catch(() => {});
      }
    };
    void load();
    return () => {
      isShown = false;
    };
  }, [flags]);
  return null;
}

const IDLE_PAGE = { limitMs: 10_000, fallbackMs: 500 };

function RestrictedOperation() {
  return (
    <NoticePage
      icon={Lock}
      title="Operación restringida"
      text="Este perfil no tiene permiso para ver mesas, cocina, cuentas o domicilios. Un administrador puede ajustar su función desde Equipo."
    >
      <QuorviSecondaryButton onClick={() => setActiveTab("restaurantHome")}>Volver al inicio</QuorviSecondaryButton>
    </NoticePage>
  );
}
