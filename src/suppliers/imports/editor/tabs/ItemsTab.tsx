/*
 * Shows the goods of an import as a list of cards, with a button to add another. The costing
 * derived from the panel supplies the calculated items, and each card gets one of them together
 * with the panel. The cards keep no state of their own: adding, editing and removing are handed to
 * the item actions along with the panel. With no items, a hint takes the place of the list.
 */
import { Pencil, Plus, Trash2 } from "lucide-react";
import { memo } from "react";
import { formatPesos } from "../../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../../ui/EmptyPlace";
import { CardList } from "../../../../ui/longList/CardList";
import { ImportFigureTile } from "../../ImportFigureTile";
import { formatDollars } from "../../importFormats";
import type { CalculatedImportItem } from "../../importRecord";
import { ItemPhoto } from "../ItemPhoto";
import type { ImportPanel, ImportPartProps } from "../importPanel";
import { openImportItemEditor, removeImportItem } from "../itemActions";
import { useImportCosting } from "../panelState";
import { getProfitLabel } from "./profitLabel";

export function ItemsTab({ panel }: ImportPartProps) {
  // The items are taken from the costing and not from the raw draft, because the cards need the
  // figures under `calculated`.
  const costing = useImportCosting(panel);
  // The wording depends on the whole import and not on one item, so it is built once here. It
  // reads "Ganancia final por unidad" as soon as any import cost is entered, and "Ganancia (antes
  // de costos de importación) por unidad" until then.
  const profitLabel = `${getProfitLabel(costing)} por unidad`;
  // Adding and editing share `openImportItemEditor`: this button passes no item, while the pencil
  // of a card passes its own. The item's id is the key in the list, so two items must not share
  // one.
  return (
    <>
      <QuorviSecondaryButton icon={Plus} className="sm:self-start" onClick={() => openImportItemEditor(panel)}>
        Agregar producto
      </QuorviSecondaryButton>
      {costing.items.length > 0 ? (
        <CardList items={costing.items} readKey={({ id }) => id}>
          {(item) => <ItemCard panel={panel} item={item} profitLabel={profitLabel} />}
        </CardList>
      ) : (
        <EmptyPlace
          title="Aún no hay productos agregados."
          text="Agrega productos con foto, costo, cajas, peso y medidas para calcular la importación."
        />
      )}
    </>
  );
}

interface ItemCardProps {
  panel: ImportPanel;
  item: CalculatedImportItem;
  profitLabel: string;
}

/**
 * With `memo`, a card renders again only when its panel, item or label changes. The label is a
 * string and is compared by value, so building it anew in the tab doesn't defeat this. An item has
 * to be replaced rather than changed in place, or its card would go on showing the old figures.
 */
const ItemCard = memo(function ItemCard({ panel, item, profitLabel }: ItemCardProps) {
  const { name, quantity, totalPriceUsd, totalWeightKg, totalCbm, calculated } = item;
  // The line under the name gives totals, while the two tiles give pesos per unit. The colour of
  // the profit tile follows `marginRisk` and not the sign of the amount, so a profit above zero
  // can still be shown as a risk.
  return (
    <article aria-label={name} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <div className="flex gap-3">
        <ItemPhoto address={item.imageAsset} className="size-14" />
        <div className="min-w-0 flex-1">
          <h3 className="line-clamp-2 font-semibold">{name}</h3>
          <p className="text-muted text-small tabular-nums">
            {quantity} und - {formatDollars(totalPriceUsd)} - {totalWeightKg} kg - {totalCbm} CBM
          </p>
        </div>
        <div className="-mt-2 -mr-2 flex shrink-0">
          <button
            type="button"
            aria-label={`Editar ${name}`}
            onClick={() => openImportItemEditor(panel, item)}
            className="grid size-11 place-items-center rounded-control text-muted hover:text-ink"
          >
            <Pencil size={18} aria-hidden />
          </button>
          <button
            type="button"
            aria-label={`Eliminar ${name}`}
            onClick={() => removeImportItem(panel, item.id)}
            className="grid size-11 place-items-center rounded-control text-muted hover:text-bad"
          >
            <Trash2 size={18} aria-hidden />
          </button>
        </div>
      </div>
      <dl className="grid grid-cols-2 gap-2">
        <ImportFigureTile label="Costo unidad" value={formatPesos(calculated.landedUnitCostCop)} />
        <ImportFigureTile
          label={profitLabel}
          value={formatPesos(calculated.profitUnitCop)}
          tone={calculated.marginRisk ? "risk" : "good"}
        />
      </dl>
    </article>
  );
});
