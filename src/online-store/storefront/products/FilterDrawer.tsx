import { X } from "lucide-react";
import { type CSSProperties, type ReactNode, use } from "react";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { StoreLook } from "../storeLook";

interface FilterDrawerProps {
  id: string;
  onClose: () => void;
  children: ReactNode;
}

/** Beside the list on a wide screen, over it on a phone. What is ticked in it counts at once. */
export function FilterDrawer({ id, onClose, children }: FilterDrawerProps) {
  const { rootStyle, buttonPrimaryClassName, primaryButtonStyleObject } = use(StoreLook);
  const panelStyle: CSSProperties = { width: "min(25rem, 92%)", marginLeft: "auto", fontFamily: rootStyle.fontFamily };
  return (
    <QuorviModal
      isOpen
      fullscreen
      hideHeader
      disableNativeVisualState
      onClose={onClose}
      backLayerLabel="Filtros de productos"
      panelStyle={panelStyle}
      bodyClassName="p-0!"
    >
      <div id={id} data-premium-product-filter-drawer className="flex min-h-full flex-col">
        <div className="sticky top-0 z-1 flex items-center justify-between gap-2 border-line border-b bg-surface py-2 pr-2 pl-4">
          <div>
            <h2 className="font-bold text-title">Filtros</h2>
            <p className="text-muted text-small">Personaliza los resultados</p>
          </div>
          <button
            type="button"
            aria-label="Cerrar filtros"
            onClick={onClose}
            className="grid size-11 shrink-0 place-items-center rounded-full hover:bg-surface-2"
          >
            <X size={20} aria-hidden />
          </button>
        </div>
        <div className="flex-1 p-4">{children}</div>
        <div className="sticky bottom-0 border-line border-t bg-surface p-4">
          <button
            type="button"
            onClick={onClose}
            className={`min-h-12 w-full px-4 font-semibold ${buttonPrimaryClassName}`}
            style={primaryButtonStyleObject}
          >
            Ver resultados
          </button>
        </div>
      </div>
    </QuorviModal>
  );
}
