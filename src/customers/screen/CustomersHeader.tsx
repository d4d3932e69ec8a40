import { Plus, Search, Users } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { CustomersMenu } from "./CustomersMenu";

interface CustomerSearchState {
  isOpen: boolean;
  /** Counts also while the box is closed. */
  query: string;
}

interface CustomersHeaderProps extends ComponentProps<typeof CustomersMenu> {
  search: CustomerSearchState;
  onSearch: (search: CustomerSearchState) => void;
  /** Only a restaurant writes people down here. */
  onRegister?: () => void;
}

export function CustomersHeader({ search, onSearch, onRegister, ...menu }: CustomersHeaderProps) {
  const { words } = menu;
  const input = useRef<HTMLInputElement>(null);
  const label = `Buscar ${words.one}`;
  const close = () => onSearch({ ...search, isOpen: false });
  useBackLayer({ id: "crm:search", label, priority: 840, isOpen: search.isOpen, close });
  return (
    <header className="flex flex-col gap-3 border-line border-b px-4 py-3">
      <div className="flex flex-wrap items-center gap-2">
        <div className="min-w-0 flex-1 basis-40">
          <h1 className="flex items-center gap-2 font-semibold text-title">
            <Users size={21} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
            {words.title}
          </h1>
          {onRegister && <p className="text-muted text-small">Preferencias, alergias e historial de visitas.</p>}
        </div>
        <div className="flex gap-2">
          {onRegister && (
            <QuorviPrimaryButton icon={Plus} aria-label="Nuevo comensal" onClick={onRegister}>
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
        </div>
      </div>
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
    </header>
  );
}
