/*
 * Warns which sizes will also be sold at the typed price although they cost more. Each line shows
 * a size's own price and, after the arrow, what it is sold for; without such sizes nothing is
 * rendered, not even the heading.
 */
import { formatMoney } from "../../core/rules/money";
import type { DearerSize } from "../../goods/menu/sizePrices";
import { LongList } from "../../ui/longList/LongList";

/** The sizes that cost more, below a price that is for the whole product. */
export function DearerSizes({ sizes }: { sizes: readonly DearerSize[] }) {
  if (sizes.length === 0) return null;
  return (
    <section aria-label="Variables que cuestan más" className="text-small">
      <p className="text-warn">También se venden a ese precio:</p>
      <LongList items={sizes} readKey={({ key }) => key} className="max-h-32">
        {({ name, price, soldFor }) => (
          <p className="truncate tabular-nums">
            {name}: {formatMoney(price)} → {formatMoney(soldFor)}
          </p>
        )}
      </LongList>
    </section>
  );
}
