/*
 * Shows a product's stock as a list of intakes or as a history of changes, one at a time. The
 * state of editing and deleting is held at the top in useLotChanges and passed down, so that a
 * running change locks closing, switching and every card together. The lots are listed anew from
 * the product on each render, and both views get the same list, which keeps the numbers in their
 * names equal.
 */
import { Boxes, History } from "lucide-react";
import { useState } from "react";
import { getProductBarcodeEntries, sumQuantities } from "../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { getProductTotalStock, roundStock } from "../../../goods/stock/availableStock";
import { listStockLotEntries, type StockLotEntry } from "../../../goods/stock/stockLotBreakdown";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { formatStock } from "../../counts/countTexts";
import { StockHistory } from "./StockHistory";
import { StockLotCard } from "./StockLotCard";
import { StockLotEditor } from "./StockLotEditor";
import { type LotChanger, type LotChanges, useLotChanges } from "./useLotChanges";
import type { LoadStockHistory } from "./useStockHistory";

/**
 * The handlers inherited from LotChanger aren't used here directly; they are gathered as the rest
 * of the props and go to useLotChanges.
 */
interface StockLotsModalProps extends LotChanger {
  product: InventoryProduct;
  canEdit: boolean;
  onLoadHistory: LoadStockHistory;
  onClose: () => void;
}

/** Shows what a product's stock consists of: which units came in when, at what cost, and how many of them are left. */
export function StockLotsModal({ product, canEdit, onClose, onLoadHistory, ...changer }: StockLotsModalProps) {
  const changes = useLotChanges(changer);
  const [isHistoryShown, setIsHistoryShown] = useState(false);
  const lots = listStockLotEntries(product);
  const switchView = () => {
    // Drops an open edit or deletion first, so that it isn't still waiting when the person comes
    // back to the list. The button is disabled during a running change, so this doesn't interrupt
    // one.
    changes.close();
    setIsHistoryShown(!isHistoryShown);
  };
  // While a change runs the dialog refuses to close, as a failure could otherwise go unseen.
  return (
    <QuorviModal
      isOpen
      title="Ingresos de stock"
      mobileFull
      maxWidth="sm:max-w-2xl"
      backLayerId="inventory:stock-lots"
      backLayerPriority={870}
      bodyClassName="flex flex-col gap-3"
      onClose={() => changes.isBusy || onClose()}
    >
      <div className="flex items-center gap-3">
        <p className="min-w-0 flex-1 font-semibold">{product.name}</p>
        {canEdit && (
          <QuorviSecondaryButton icon={isHistoryShown ? Boxes : History} disabled={changes.isBusy} onClick={switchView}>
            {isHistoryShown ? "Ver ingresos" : "Historial"}
          </QuorviSecondaryButton>
        )}
      </div>
      {isHistoryShown ? (
        <StockHistory product={product} lots={lots} load={onLoadHistory} />
      ) : (
        <StockLotList product={product} lots={lots} canEdit={canEdit} changes={changes} />
      )}
      {changes.edited && <StockLotEditor product={product} entry={changes.edited} changes={changes} />}
    </QuorviModal>
  );
}

interface StockLotListProps extends StockFiguresProps {
  canEdit: boolean;
  changes: LotChanges;
}

/**
 * The rest holds the product, canEdit and changes, which go to every card as they are. Each card's
 * key joins variant and lot id, so the same id may occur under two variants.
 */
function StockLotList({ lots, ...card }: StockLotListProps) {
  return (
    <>
      <StockFigures product={card.product} lots={lots} />
      <p className="text-muted text-small">
        Los ingresos se consumen del más antiguo al más nuevo. El capital de cada ingreso determina la ganancia de las
        unidades vendidas. Los cambios afectan las unidades pendientes; no modifican ventas anteriores.
      </p>
      {lots.length === 0 && <EmptyPlace text="Este producto no tiene stock ni ingresos registrados." />}
      <ul className="flex flex-col gap-3">
        {lots.map((entry, place) => (
          <StockLotCard key={`${entry.variantId}/${entry.id}`} entry={entry} place={place} {...card} />
        ))}
      </ul>
    </>
  );
}

interface StockFiguresProps {
  product: InventoryProduct;
  lots: readonly StockLotEntry[];
}

function StockFigures({ product, lots }: StockFiguresProps) {
  const stock = getProductTotalStock(product);
  // Adding decimal quantities can leave tiny remainders, as 0.1 + 0.2 does, so both this sum and
  // the stock are rounded before they are compared. Equal totals are shown in green, others in
  // red.
  const inLots = roundStock(lots.reduce((units, { remaining }) => units + remaining, 0));
  const coded = countCodedUnits(product);
  // Never below zero, even if the codes hold more units than the stock. With 10 in stock and 4
  // under a code, 6 are left without one.
  const uncoded = Math.max(0, roundStock(stock - coded));
  const figures = [
    { label: "Stock actual", units: stock, colour: "" },
    { label: "Disponible en ingresos", units: inLots, colour: inLots === roundStock(stock) ? "text-good" : "text-bad" },
  ];
  // The sentence about codes appears only if both parts are above zero; otherwise there is no
  // split to explain.
  return (
    <div className="rounded-card border border-line bg-surface-2 p-3">
      <dl className="grid grid-cols-2 items-end gap-3">
        {figures.map(({ label, units, colour }) => (
          <div key={label}>
            <dt className="text-muted text-small">{label}</dt>
            <dd className={`font-semibold text-title tabular-nums ${colour}`}>{formatStock(units)}</dd>
          </div>
        ))}
      </dl>
      {coded > 0 && uncoded > 0 && (
        <p className="mt-2 text-muted text-small">
          Del stock total, {formatStock(coded)} unidades están asociadas a códigos y {formatStock(uncoded)} no tienen
          código.
        </p>
      )}
    </div>
  );
}

function countCodedUnits(product: InventoryProduct): number {
  const variants = getSelectableVariants(product);
  // If there are variants, only their codes are counted and those on the product itself are left
  // out. A product without variants is its own single holder, which gives 4 for the one in the
  // tests.
  const holders = variants.length > 0 ? variants : [product];
  return sumQuantities(holders.flatMap(getProductBarcodeEntries));
}
