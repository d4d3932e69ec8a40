/*
 * Offers the marketplace targets for one product row and reports the key of the one that is
 * clicked. It changes no pairs itself: the current assignment is read to mark the row's own target
 * and those used by other rows, and the swap happens in the parent's onChoose handler. Taken
 * targets stay clickable for that reason.
 */
import { Check } from "lucide-react";
import { useMemo, useState } from "react";
import { createSearchMatcher } from "../../../core/rules/search";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { Assignment } from "./assignTargets";
import type { ProductLinkRow } from "./linkRows";
import type { ListingLinkTarget } from "./linkTargets";
import { TargetSummary } from "./TargetSummary";

interface TargetDialogProps {
  row: ProductLinkRow;
  targets: readonly ListingLinkTarget[];
  assignment: Assignment;
  onChoose: (targetKey: string) => void;
  onClose: () => void;
}

/** With more entries than this there is a search, because sellers can have hundreds of listings. */
const MOST_WITHOUT_SEARCH = 8;

/**
 * Chooses the variation on the marketplace that belongs to this variant. If another variant has it, the two are
 * swapped.
 */
export function TargetDialog({ row, targets, assignment, onChoose, onClose }: TargetDialogProps) {
  // MappingDialog mounts this dialog only while a row is chosen, so the search starts empty on
  // each opening.
  const [search, setSearch] = useState("");
  const found = useMemo(() => {
    const matches = createSearchMatcher(search);
    // The detail text holds the item id and a SKU, which is what makes a search by either of them
    // work. For a listing without variations, that is the first of its SKUs.
    return targets.filter(({ label, detail }) => matches([label, detail]));
  }, [targets, search]);
  const chosenKey = assignment.get(row.key);
  // Includes the target of this row too, so the note below has to rule out the chosen one first.
  // If this row has target 1 and another row has target 2, then 1 gets the check mark, 2 gets the
  // note, and a free target 3 gets neither.
  const takenKeys = new Set(assignment.values());
  return (
    <QuorviModal
      isOpen
      title="Seleccionar en Mercado Libre"
      mobileFull
      backLayerId="admin:marketplaces:mapping-target-picker"
      backLayerLabel="Seleccionar variable de Mercado Libre"
      backLayerPriority={960}
      bodyClassName="flex flex-col gap-3"
      onClose={onClose}
    >
      <div>
        <p className="text-muted text-small">Variable de Quorvi</p>
        <p className="wrap-anywhere font-semibold">{row.label}</p>
      </div>
      {targets.length > MOST_WITHOUT_SEARCH && (
        <SearchInput
          label="Buscar publicacion"
          placeholder="Buscar por nombre, ID o SKU"
          value={search}
          onSearch={setSearch}
        />
      )}
      {found.length === 0 && <EmptyPlace text="Ninguna publicación coincide." action={showAll(() => setSearch(""))} />}
      <CardList items={found} readKey={({ key }) => key} countColumns={() => 1} gapPx={8}>
        {(target) => {
          const isChosen = target.key === chosenKey;
          return (
            <button
              type="button"
              onClick={() => onChoose(target.key)}
              className={`flex w-full items-center gap-3 rounded-control border p-2 text-left hover:border-ink ${isChosen ? "border-ink" : "border-line"}`}
            >
              <TargetSummary
                target={target}
                note={!isChosen && takenKeys.has(target.key) && "Ya asignada a otra variable"}
              />
              {isChosen && <Check size={20} aria-label="Seleccionada" className="shrink-0 text-good" />}
            </button>
          );
        }}
      </CardList>
    </QuorviModal>
  );
}
