/*
 * Draws the head of the customer page: title, optional back and register buttons, the search
 * toggle and the options menu. The parent owns the search state, and each change here goes up
 * through onSearch as a complete new state. Whether the box is open and what it filters by are
 * separate, so a closed box can leave a filter behind; a line below the title then shows the query
 * and a button that clears it.
 */
import { Plus, Search, Users } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { BackButton } from "../../ui/controls/BackButton";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { PageHead } from "../../ui/PageHead";
import { CustomersMenu } from "./CustomersMenu";

interface CustomerSearchState {
  isOpen: boolean;
  /** Also filters while the search box is closed. */
  query: string;
}

/**
 * Takes over the menu's props, so whatever CustomersMenu newly requires is also asked of the users
 * of this header.
 */
interface CustomersHeaderProps extends ComponentProps<typeof CustomersMenu> {
  search: CustomerSearchState;
  /**
   * Replaces the whole state, so a caller that changes one field has to pass the other along.
   */
  onSearch: (search: CustomerSearchState) => void;
  /** Only restaurants register people here. */
  onRegister?: () => void;
  /** Returns to the page that led here. Missing when this page was opened from the menu. */
  onBack?: () => void;
}

export function CustomersHeader({ search, onSearch, onRegister, onBack, ...menu }: CustomersHeaderProps) {
  // Read from the rest props without taking it out of them, because the menu needs the words too.
  const { words } = menu;
  const input = useRef<HTMLInputElement>(null);
  const label = `Buscar ${words.one}`;
  // Keeps the query: after a search for "Ana" the list stays filtered when the box closes.
  const close = () => onSearch({ ...search, isOpen: false });
  useBackLayer({ id: "crm:search", label, priority: 840, isOpen: search.isOpen, close });
  // Typing passes isOpen as true along with the new query. The summary line tests the trimmed
  // query, so one of nothing but spaces doesn't bring it up.
  return (
    <div className="flex flex-col gap-3 border-line border-b p-3 sm:p-4">
      <PageHead
        icon={Users}
        title={words.title}
        text={onRegister && "Preferencias, alergias e historial de visitas."}
        back={onBack && <BackButton label="Volver" onClick={onBack} />}
        actions={
          <>
            {onRegister && (
              <QuorviPrimaryButton icon={Plus} aria-label="Nuevo comensal" onClick={onRegister} className="grow">
                Nuevo
              </QuorviPrimaryButton>
            )}
            <QuorviSecondaryButton
              icon={Search}
              title={label}
              aria-label={label}
              aria-expanded={search.isOpen}
              onClick={() => onSearch({ ...search, isOpen: !search.isOpen })}
              className="w-11 px-0"
            />
            <CustomersMenu {...menu} />
          </>
        }
      />
      {search.isOpen && (
        <SearchInput
          ref={input}
          autoFocus
          label={`${label}...`}
          placeholder={`${label}...`}
          value={search.query}
          onSearch={(query) => onSearch({ isOpen: true, query })}
          boxClassName="h-11 rounded-control border border-line bg-surface focus-within:border-ink"
          className="size-full rounded-control bg-transparent px-10 text-input outline-none"
        />
      )}
      {!search.isOpen && search.query.trim() && (
        <p className="flex items-center justify-between gap-3 text-muted text-small">
          <span className="min-w-0 truncate">Búsqueda: {search.query}</span>
          <button
            type="button"
            onClick={() => onSearch({ isOpen: false, query: "" })}
            className="min-h-9 shrink-0 font-medium text-ink underline pointer-coarse:min-h-11"
          >
            Ver todos
          </button>
        </p>
      )}
    </div>
  );
}
