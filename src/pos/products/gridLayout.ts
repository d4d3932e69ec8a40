/** How wide a card may be, in pixels. */
export interface CardWidths {
  narrowest: number;
  widest: number;
}

interface GridColumns {
  columns: number;
  cardWidth: number;
  /** The free space on either side. */
  margin: number;
}

export const GAP_PX = 12;

/** As many cards as fit side by side. A phone always has two, and a single one stands in the middle. */
export function layOutColumns(
  width: number,
  { narrowest, widest }: CardWidths,
  { isPhone, isSingle }: { isPhone: boolean; isSingle: boolean },
): GridColumns {
  const columns = isPhone ? 2 : Math.max(1, Math.floor((width + GAP_PX) / (narrowest + GAP_PX)));
  const share = (width - (columns - 1) * GAP_PX) / columns;
  const cardWidth = isPhone ? share : Math.min(widest, share);
  const shown = isPhone && isSingle ? 1 : columns;
  return { columns, cardWidth, margin: (width - shown * cardWidth - (shown - 1) * GAP_PX) / 2 };
}
