/*
 * Wraps the filters it is given in a side panel with a heading above them and a closing button
 * that sticks to the lower edge while they scroll.
 */
import { type ReactNode, use } from "react";
import { SidePanel } from "../SidePanel";
import { StoreLook } from "../storeLook";

interface FilterDrawerProps {
  id: string;
  /**
   * Runs for the button at the bottom as well as for the panel's own closing. It carries no
   * values, so closing neither confirms nor discards a choice; the owner of the filters already
   * has them.
   */
  onClose: () => void;
  children: ReactNode;
}

/** The filters in a drawer. What is chosen there applies at once. */
export function FilterDrawer({ id, onClose, children }: FilterDrawerProps) {
  const { buttonPrimaryClassName, primaryButtonStyleObject } = use(StoreLook);
  return (
    <SidePanel
      id={id}
      data-premium-product-filter-drawer
      label="Filtros de productos"
      width="min(25rem, 92%)"
      head={
        <>
          <h2 className="font-bold text-title">Filtros</h2>
          <p className="text-muted text-small">Personaliza los resultados</p>
        </>
      }
      closeLabel="Cerrar filtros"
      onClose={onClose}
    >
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
    </SidePanel>
  );
}
