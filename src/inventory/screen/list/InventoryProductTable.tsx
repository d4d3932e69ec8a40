/*
 * Draws the currently rendered products as a table whose rows stand at absolute offsets inside a
 * body of a given total height. The heading and the body rows take their columns from the same
 * function, so their widths agree although every row is a flex box of its own. Each row passes its
 * view to a memoised component, which draws one cell per column and hands the whole view on to
 * that column's content. Restaurant mode and the right to edit decide which columns exist, so the
 * table's props and the views must agree on both.
 */
import { type ComponentType, memo } from "react";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { describeProduct } from "../../../goods/model/productTexts";
import { formatUnitAmount } from "../../../goods/stock/productWeightPricing";
import { WholeText } from "../../../ui/feedback/WholeText";
import { InventoryProductActions } from "./InventoryProductActions";
import { InventoryProductThumbnail } from "./InventoryProductThumbnail";
import { getIdentityLabel, getInventoryHiddenLabel, getKindLabel, listStockDetails } from "./itemLabels";
import type { InventoryItemView, ListedItem } from "./itemView";
import { getListTexts } from "./listTexts";
import { StockLabel } from "./StockLabel";

/**
 * A row has room for the picture, for two lines of buttons, and for four lines of text, however large the letters are.
 */
const ROW_HEIGHT = "h-[max(6.5rem,4lh)]";

interface InventoryProductTableProps {
  rows: readonly ListedItem[];
  /**
   * Counts the whole list, not just the rendered rows, so that screen readers learn its real
   * length. The heading is row 1 and places start at 0: of 500 products, the first has row index 2
   * and the last 501, which is also the row count.
   */
  itemCount: number;
  /**
   * In pixels. The rows are positioned absolutely and give the body no height, so without this
   * value it would collapse.
   */
  totalHeight: number;
  restaurantMode: boolean;
  canEdit: boolean;
}

/** Shows products where there is room for everything that is known about them. All rows are equally high. */
export function InventoryProductTable({ rows, itemCount, totalHeight, ...kind }: InventoryProductTableProps) {
  // The heading's z-20 is above the z-10 that the stock tags get under the pointer, so unfolded
  // tags pass beneath it while scrolling.
  return (
    <table aria-rowcount={itemCount + 1} className="block">
      <thead className="sticky top-0 z-20 block border-line border-b bg-surface-2">
        <tr className="flex gap-4 px-4 py-2 text-caption text-muted">
          {listColumns(kind).map(({ id, heading, className }) => (
            <th key={id} scope="col" className={`text-left font-medium ${className}`}>
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className="relative block" style={{ height: totalHeight }}>
        {rows.map(({ view, place, top, onFocus }) => (
          <tr
            key={view.item.id}
            aria-rowindex={place + 2}
            onFocus={onFocus}
            style={{ top }}
            className={`absolute inset-x-0 flex items-center gap-4 border-line border-b bg-surface px-4 hover:bg-surface-2 [&>th]:text-left [&>th]:font-normal ${ROW_HEIGHT}`}
          >
            <Cells {...view} />
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * The view is spread into props, so memo compares its values one by one. A new view object with
 * the same values, or a new offset of the row, doesn't draw the cells again. An action that is a
 * new function at each rendering would undo this.
 */
const Cells = memo(function Cells(view: InventoryItemView) {
  const isHidden = getInventoryHiddenLabel(view.item, view.restaurantMode) !== "";
  return listColumns(view).map(({ id, className, Content }) => {
    // The name is the heading of its row, so screen readers can announce it with the other cells.
    const Cell = id === "name" ? "th" : "td";
    return (
      <Cell
        key={id}
        scope={Cell === "th" ? "row" : undefined}
        className={`${className} ${isHidden ? "text-muted" : ""}`}
      >
        <Content {...view} />
      </Cell>
    );
  });
});

interface Column {
  id: string;
  heading: string;
  /** The classes of the heading and the cells, since each row is laid out by itself. */
  className: string;
  /**
   * Must be a component defined outside of any rendering. The columns are built anew each time,
   * and React would mount the cell again if its component were a different one.
   */
  Content: ComponentType<InventoryItemView>;
}

/**
 * A shop that may edit gets all seven columns. A restaurant that may not gets five, without the
 * code and the cost.
 */
function listColumns({ restaurantMode, canEdit }: Pick<InventoryItemView, "restaurantMode" | "canEdit">): Column[] {
  const texts = getListTexts(restaurantMode);
  const code = { id: "code", heading: "Código", className: "w-[8rem] shrink-0", Content: Code };
  const cost = { id: "cost", heading: texts.costHeading, className: "w-[6rem] shrink-0 text-right", Content: Cost };
  return [
    { id: "picture", heading: "", className: "w-24 shrink-0", Content: Picture },
    { id: "name", heading: texts.nameHeading, className: "min-w-0 flex-3", Content: Name },
    ...(restaurantMode ? [] : [code]),
    { id: "stock", heading: texts.stockHeading, className: "min-w-0 flex-2", Content: Stock },
    ...(canEdit ? [cost] : []),
    { id: "price", heading: texts.priceHeading, className: "w-[7rem] shrink-0 text-right", Content: Price },
    { id: "actions", heading: "Acciones", className: "w-27 shrink-0 pointer-coarse:w-33", Content: Actions },
  ];
}

function Picture(view: InventoryItemView) {
  const isHidden = getInventoryHiddenLabel(view.item, view.restaurantMode) !== "";
  // The muted text colour of a hidden product's cells has no effect on a photo, so the picture is
  // faded instead.
  const colours = isHidden ? "opacity-50" : "";
  return <InventoryProductThumbnail {...view} className={`mx-auto h-24 ${colours}`} />;
}

/** The name opens the product, and so does a click anywhere in the row outside its other buttons. */
function Name({ item, restaurantMode, onOpenProduct }: InventoryItemView) {
  const texts = getListTexts(restaurantMode);
  const isMadeToOrder = item.madeToOrder && !isComponentGroupItem(item);
  // The label of a hidden product takes up a line, so the name is then cut after one line instead
  // of two.
  const hiddenLabel = getInventoryHiddenLabel(item, restaurantMode);
  // The button's after layer fills the nearest positioned ancestor, which is the row. If the
  // button or its cell became positioned, only that part would open the product. Controls that
  // need their own clicks are positioned too, and come later in the row, so they lie above the
  // layer.
  return (
    <>
      <button
        type="button"
        disabled={!onOpenProduct}
        onClick={() => onOpenProduct?.(item)}
        className={`text-pretty text-left font-medium after:absolute after:inset-0 ${hiddenLabel ? "line-clamp-1" : "line-clamp-2"}`}
      >
        {item.name || texts.unnamed}
      </button>
      <p className="truncate text-caption uppercase">{hiddenLabel}</p>
      <Tags
        texts={[getKindLabel(item, restaurantMode), isMadeToOrder ? texts.madeToOrder : ""]}
        className="max-h-[1.75rem] overflow-hidden"
      />
    </>
  );
}

function Code({ item, restaurantMode }: InventoryItemView) {
  return <p className="text-small tabular-nums">{getIdentityLabel(item, restaurantMode)}</p>;
}

/** A product with twenty sizes has the same height as any other. The sizes that don't fit appear under the pointer. */
function Stock(view: InventoryItemView) {
  const details = listStockDetails(view);
  // The row itself opens something else, so a press beside the number still counts, also above and below it.
  const area = view.onViewStock ? "relative min-w-11" : "";
  // With a stock action, this box is positioned and so confines the number's click layer to its
  // own height. Otherwise that layer would stretch over the row and take the clicks meant for the
  // name.
  return (
    <div className={`flex h-[6.25rem] w-fit max-w-full flex-col items-start justify-center tabular-nums ${area}`}>
      <StockLabel
        {...view}
        className={`font-semibold ${view.onViewStock ? "after:absolute after:-inset-x-2 after:inset-y-0 hover:underline" : ""}`}
      />
      <Tags
        texts={details}
        className="relative max-h-[4.75rem] overflow-hidden hover:z-10 hover:max-h-none hover:shrink-0 hover:bg-surface"
      />
    </div>
  );
}

/**
 * Takes the cost from the view and not from the item, since a dish's cost follows from its recipe.
 */
function Cost({ item, cost }: InventoryItemView) {
  return (
    <p className="@container tabular-nums">
      <WholeText text={isComponentGroupItem(item) ? "-" : formatUnitAmount(item, cost)} />
    </p>
  );
}

function Price({ item, stock }: InventoryItemView) {
  const { price, priceUnit } = describeProduct(item, stock);
  if (isComponentGroupItem(item)) return "-";
  return (
    <p className="@container font-semibold tabular-nums">
      <WholeText text={price} unit={priceUnit} />
    </p>
  );
}

function Actions(view: InventoryItemView) {
  // The column stays without the right to edit, so the heading still fits. This text isn't
  // positioned, so a click on it reaches the name's layer.
  if (!view.canEdit) return <p className="text-muted">Consulta</p>;
  return (
    <div className="relative flex flex-wrap">
      <InventoryProductActions {...view} />
    </div>
  );
}

/**
 * Leaves out empty texts, so callers can pass "" for a tag that doesn't apply. The text is also
 * the key, so React expects the texts of one list to differ.
 */
function Tags({ texts, className }: { texts: readonly string[]; className: string }) {
  return (
    <ul className={`flex flex-wrap gap-x-1 ${className}`}>
      {texts.filter(Boolean).map((text) => (
        <li
          key={text}
          className="mt-1 max-w-full truncate rounded-control bg-surface-2 px-2 py-0.5 text-caption text-muted"
        >
          {text}
        </li>
      ))}
    </ul>
  );
}
