/*
 * Shows the overview of all imports: four summed figures, a search box, two dropdowns and the
 * rows. The controls write into one query, a deferred copy of it goes through findImports, and the
 * result feeds both the rows and the sums. So the tiles follow the filters and don't describe the
 * whole collection. The rows appear as cards or as a table, depending on the width. When no row is
 * left, one of two messages says whether there are no imports at all or only no matches.
 */
import { useDeferredValue, useMemo, useRef, useState } from "react";
import { formatPesos } from "../../../core/rules/money";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { useIsNarrowerThan } from "../../../ui/useIsNarrowerThan";
import type { ImportPanel } from "../editor/importPanel";
import { openNewImportEditor } from "../editor/openEditor";
import { ImportFigureTile } from "../ImportFigureTile";
import { ImportsDropdownSelect } from "../ImportsDropdownSelect";
import { formatDollars } from "../importFormats";
import { type ImportRecord, importStatusOptions } from "../importRecord";
import { findImports, type ImportQuery, importSortOptions, sumPendingImports } from "./findImports";
import { ImportCards } from "./ImportCards";
import { ImportTable } from "./ImportTable";

/**
 * "all" isn't a status of an import: findImports treats it as no filter. It comes first and is
 * also the initial value of the query.
 */
const STATUS_FILTERS = [{ value: "all", label: "Todos los estados" } as const, ...importStatusOptions];
/** The table has eight columns and needs at least this width. */
const LEAST_TABLE_PX = 900;

interface ImportListProps {
  panel: ImportPanel;
  imports: readonly ImportRecord[];
}

export function ImportList({ panel, imports }: ImportListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [query, setQuery] = useState<ImportQuery>({ search: "", status: "all", sort: "updatedAt" });
  // Merges the change into the latest query through the updater form, so changing one control
  // keeps the values of the others, also when several changes come before the next render.
  const change = (fields: Partial<ImportQuery>) => setQuery((before) => ({ ...before, ...fields }));
  // The controls show `query` while the rows follow `wanted`, which may lag behind. So typing
  // stays quick when filtering a long list takes time.
  const wanted = useDeferredValue(query);
  // `wanted` keeps its identity until the deferred query changes, so a render for a new keystroke
  // reuses the rows already found. The sums below depend on `found` and are reused with it.
  const found = useMemo(() => findImports(imports, wanted), [imports, wanted]);
  const pending = useMemo(() => sumPendingImports(found), [found]);
  // The ref sits on the outer box, which is rendered even without rows. On the rows themselves it
  // would point to nothing whenever the list is empty, and to another element after each switch of
  // layout.
  const isNarrow = useIsNarrowerThan(LEAST_TABLE_PX, list);
  // Both components take the same props, so the choice is made once here. Crossing the limit
  // replaces one component by the other, and state kept inside the rows would be lost with it.
  const ImportRows = isNarrow ? ImportCards : ImportTable;
  // The two messages exclude each other: the first needs an empty collection, the second a filled
  // one of which nothing matches. The way back from the second clears the search and the status
  // but keeps the chosen order, since sorting can't hide a row.
  return (
    <div ref={list} className="flex flex-col gap-4">
      <dl className="grid grid-cols-2 gap-2 sm:gap-4 lg:grid-cols-4">
        <ImportFigureTile label="Inversión pendiente" value={formatPesos(pending.totalInvestmentCop)} />
        <ImportFigureTile
          label="Ganancia esperada"
          value={formatPesos(pending.totalExpectedProfitCop)}
          tone={pending.totalExpectedProfitCop > 0 ? "good" : "neutral"}
        />
        <ImportFigureTile label="Total USD pendiente" value={formatDollars(pending.totalUsd)} />
        <ImportFigureTile label="Productos pendientes" value={pending.productsCount} />
      </dl>
      <div className="grid grid-cols-2 gap-2 sm:grid-cols-[1fr_14rem_11rem]">
        <SearchInput
          label="Buscar importación"
          placeholder="Buscar importación, producto, proveedor, SKU..."
          value={query.search}
          onSearch={(search) => change({ search })}
          boxClassName="max-sm:col-span-2"
        />
        <ImportsDropdownSelect
          ariaLabel="Filtrar por estado"
          value={query.status}
          options={STATUS_FILTERS}
          onChange={(status) => change({ status })}
        />
        <ImportsDropdownSelect
          ariaLabel="Ordenar"
          value={query.sort}
          options={importSortOptions}
          onChange={(sort) => change({ sort })}
        />
      </div>
      {found.length > 0 && <ImportRows panel={panel} imports={found} />}
      {imports.length === 0 && (
        <EmptyPlace
          title="Crea tu primera importación"
          text="Agrega productos, cajas, peso, medidas, TRM efectiva y costos para saber si conviene importar antes de comprometer capital."
          action={{ label: "Crear primera importación", open: () => openNewImportEditor(panel) }}
        />
      )}
      {imports.length > 0 && found.length === 0 && (
        <EmptyPlace
          text="Ninguna importación coincide."
          action={showAll(() => change({ search: "", status: "all" }))}
        />
      )}
    </div>
  );
}
