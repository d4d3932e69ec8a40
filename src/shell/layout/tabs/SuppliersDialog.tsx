import { Suspense } from "react";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { useCollectionsOfTab } from "../../loading/useTabCollections";

const SuppliersTab = lazyWindow(() => import("./SuppliersTab"));

interface SuppliersDialogProps {
  restaurantMode: boolean;
  onClose: () => void;
}

/** The page of suppliers over the inventory, for whoever finds there that something runs out. */
export function SuppliersDialog({ restaurantMode, onClose }: SuppliersDialogProps) {
  useCollectionsOfTab("suppliers");
  return (
    <QuorviModal
      isOpen
      mobileFull
      allowTouchScroll
      title={restaurantMode ? "Compras e insumos" : "Proveedores"}
      maxWidth="sm:max-w-7xl"
      bodyClassName="p-0!"
      backLayerId="inventory:suppliers"
      // Lower than the windows that the page itself opens.
      backLayerPriority={850}
      onClose={onClose}
    >
      <div className="h-[min(82dvh,780px)] overflow-y-auto overscroll-contain max-sm:h-full">
        <Suspense
          fallback={
            <ScreenLoading label={restaurantMode ? "Cargando compras e insumos..." : "Cargando proveedores..."} />
          }
        >
          <SuppliersTab onClose={onClose} onLeave={onClose} />
        </Suspense>
      </div>
    </QuorviModal>
  );
}
