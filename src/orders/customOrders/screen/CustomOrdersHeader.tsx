import { ArrowDownWideNarrow, CalendarClock, History, ListChecks, MapPin, RefreshCw, Search } from "lucide-react";
import { useRef, useState } from "react";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import { placeActionsMenu } from "../../../ui/menu/actionsMenuPosition";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu";
import { MenuChoices } from "../../../ui/menu/MenuChoices";
import { useDropdown } from "../../../ui/menu/useDropdown";
import { PageHead } from "../../../ui/PageHead";
import { type CustomOrderSortMode, customOrderSortModes } from "./customOrderFilters";

export interface CustomOrderSearch {
  isOpen: boolean;
  /** Counts also while its field is closed. */
  text: string;
}

interface CustomOrdersHeaderProps {
  sortMode: CustomOrderSortMode;
  onSort: (mode: CustomOrderSortMode) => void;
  search: CustomOrderSearch;
  onSearch: (search: CustomOrderSearch) => void;
  /** The list shows what was completed in the last days. */
  isHistory: boolean;
  onShowHistory: (isHistory: boolean) => void;
  onOpenAddresses: () => void;
  /** Missing if the store isn't in the cloud. */
  onRefreshData?: () => Promise<unknown>;
}

export function CustomOrdersHeader(props: CustomOrdersHeaderProps) {
  const { search, onSearch, isHistory, onShowHistory, onRefreshData } = props;
  const field = useRef<HTMLInputElement>(null);
  // Somebody who comes back to an open search wants to go on reading, without their phone's keyboard.
  const [isOpenedHere, setIsOpenedHere] = useState(false);
  const isMarked = search.isOpen || search.text.trim() !== "";
  return (
    <>
      <PageHead
        data-quorvi-page-head="buttons-below"
        icon={CalendarClock}
        title={isHistory ? "Historial de encargos" : "Estado de encargos"}
        text="Produccion, checklist y vencimientos de pedidos por encargo."
        actions={
          <>
            {onRefreshData && (
              <QuorviSecondaryButton icon={RefreshCw} onClick={onRefreshData} className="grow">
                Actualizar
              </QuorviSecondaryButton>
            )}
            <SortMenu {...props} />
            <QuorviSecondaryButton
              icon={Search}
              title="Buscar"
              aria-label="Buscar"
              aria-expanded={search.isOpen}
              onClick={() => {
                setIsOpenedHere(true);
                onSearch({ ...search, isOpen: !search.isOpen });
              }}
              className={`w-11 px-0! ${isMarked ? "border-ink!" : ""}`}
            />
            <ActionsMenu
              id="custom-orders:more"
              label="Mas"
              entries={[
                { label: "Ver direcciones de entrega", icon: MapPin, open: props.onOpenAddresses },
                isHistory
                  ? { label: "Ver activos", icon: ListChecks, open: () => onShowHistory(false) }
                  : { label: "Historial", icon: History, open: () => onShowHistory(true) },
              ]}
            />
          </>
        }
      />
      {search.isOpen && (
        <SearchInput
          ref={field}
          autoFocus={isOpenedHere}
          label="Buscar encargos"
          placeholder="Buscar por cliente, producto, factura, codigo, nota..."
          value={search.text}
          onSearch={(text) => onSearch({ isOpen: true, text })}
          boxClassName=""
          className={`${FIELD_STYLE} pr-11 pl-10`}
        />
      )}
    </>
  );
}

const SORT_LABEL = "Ordenar encargos";

function SortMenu({ sortMode, onSort }: Pick<CustomOrdersHeaderProps, "sortMode" | "onSort">) {
  const { box, isOpen, toggle, close } = useDropdown({ id: "custom-orders:sort", label: SORT_LABEL });
  return (
    <div ref={box}>
      <QuorviSecondaryButton
        icon={ArrowDownWideNarrow}
        title={`Orden actual: ${sortMode === "due" ? "A vencer" : "Mas recientes"}`}
        aria-label={SORT_LABEL}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={toggle}
        className="w-11 px-0!"
      />
      {isOpen && (
        <FloatingMenu aria-label={SORT_LABEL} place={placeActionsMenu} className="w-64">
          <MenuChoices options={customOrderSortModes} value={sortMode} onChoose={onSort} onClose={close} />
        </FloatingMenu>
      )}
    </div>
  );
}
