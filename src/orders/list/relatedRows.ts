import { readTransactionLinks, type TransactionLinks } from "../../core/rules/transactionLinks";
import type { OrderRow } from "./orderRow";

const NONE: readonly OrderRow[] = [];

/** Rows by their number and by the ids that tie them to others. */
export class RelatedRows {
  readonly #numbered: RowsByKey = new Map();
  /** Far fewer: only orders name a sale by its id, and are found by it. Sales themselves needn't be here. */
  readonly #named: RowsByKey = new Map();

  /** Adds a row, and returns the earlier ones that share a key with it. */
  add(row: OrderRow): readonly OrderRow[] {
    const links = readTransactionLinks(row);
    const found = this.list(links);
    addTo(this.#numbered, links.number, row);
    for (const id of listIds(links)) addTo(this.#named, id, row);
    return found;
  }

  drop(row: OrderRow): void {
    const links = readTransactionLinks(row);
    dropFrom(this.#numbered, links.number, row);
    for (const id of listIds(links)) dropFrom(this.#named, id, row);
  }

  /** Whatever shares the number or an id, the row itself included. */
  list(links: TransactionLinks): readonly OrderRow[] {
    const { order, sale, layaway } = links.partners;
    let found = this.listNumbered(links);
    for (const id of [links.id, order, sale, layaway]) {
      const rows = this.#named.get(id);
      if (rows) found = found.concat(rows);
    }
    return found;
  }

  listNumbered({ number }: TransactionLinks): readonly OrderRow[] {
    const rows = this.#numbered.get(number);
    return rows ? NONE.concat(rows) : NONE;
  }
}

/** Hardly any two share a key, and a list for each row would take longer than all else. No row has the empty key. */
type RowsByKey = Map<string, OrderRow | readonly OrderRow[]>;

function addTo(rows: RowsByKey, key: string, row: OrderRow): void {
  if (!key) return;
  const known = rows.get(key);
  rows.set(key, known ? NONE.concat(known, row) : row);
}

function dropFrom(rows: RowsByKey, key: string, row: OrderRow): void {
  const others = NONE.concat(rows.get(key) ?? NONE).filter((other) => other !== row);
  if (key) rows.set(key, others);
}

/** The ids under which a row is kept. */
function listIds({ kind, id, partners }: TransactionLinks): string[] {
  return [kind === "sale" ? "" : id, partners.order, partners.sale, partners.layaway];
}
