/*
 * Shows the suppliers that match the search, each with its debt and its number of goods. Both
 * numbers are worked out once for all suppliers and looked up by id, so a card never goes through
 * the debts or the inventory itself. When nothing is found, NothingListed says why and offers a
 * way on.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyList } from "../../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { getNewSupplierEntry } from "../SuppliersHeader";
import { countGoods, findSuppliers, sumDebts } from "../supplierLists";
import type { SuppliersPanel } from "../suppliersPanel";
import { SupplierCard } from "./SupplierCard";

export function SupplierList({ panel }: { panel: SuppliersPanel }) {
  const { texts, suppliers, openPayables } = panel;
  const [search, setSearch] = useState("");
  // The field shows each letter at once, while the list may follow a little later, so typing stays
  // quick with many suppliers.
  const query = useDeferredValue(search);
  const found = useMemo(() => findSuppliers(suppliers, query), [suppliers, query]);
  // Adds up the open debts by supplier id. Three debts of 1.000, 1.000 and 500 for one supplier
  // give a single entry of 2.500; whoever owes nothing has no entry and reads as 0 below.
  const debts = useMemo(() => sumDebts(openPayables), [openPayables]);
  const { inventory } = panel.shell.data;
  // Depends on all suppliers and not on the found ones, so typing in the search doesn't count the
  // goods again.
  const goods = useMemo(() => countGoods(suppliers, inventory), [suppliers, inventory]);
  return (
    <section aria-label={texts.title} className="flex flex-col gap-3">
      <SearchInput
        label={texts.supplierSearchPlaceholder}
        placeholder={texts.supplierSearchPlaceholder}
        value={search}
        onSearch={setSearch}
      />
      {found.length === 0 && <NothingListed panel={panel} onShowAll={() => setSearch("")} />}
      <CardList items={found} readKey={({ id }) => id}>
        {(supplier) => (
          <SupplierCard
            panel={panel}
            supplier={supplier}
            goodsCount={goods.get(supplier.id) ?? 0}
            debt={debts.get(supplier.id) ?? 0}
          />
        )}
      </CardList>
    </section>
  );
}

/**
 * Tells two kinds of empty apart. If there are suppliers, the search matched none, and the action
 * clears it; if there are none at all, the action adds the first one. The completeness goes to
 * EmptyList because an empty list can also mean that the records are still on their way.
 */
function NothingListed({ panel, onShowAll }: { panel: SuppliersPanel; onShowAll: () => void }) {
  const { shell, texts, suppliers } = panel;
  return (
    <EmptyList completeness={shell.data.suppliersOnDevice} loadingText="Cargando proveedores...">
      {suppliers.length > 0 ? (
        <EmptyPlace text="Ningún proveedor coincide." action={showAll(onShowAll)} />
      ) : (
        <EmptyPlace
          title={texts.emptySuppliersTitle}
          text={texts.emptySuppliersDescription}
          action={getNewSupplierEntry(panel)}
        />
      )}
    </EmptyList>
  );
}
