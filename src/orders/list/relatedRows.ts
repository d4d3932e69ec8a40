import type { OrderRow } from "./orderRow";
import { readTransactionLinks, type TransactionLinks } from "./transactionLinks";

/**
 * Rows by their number and by the ids that tie them to others. A sale isn't kept by its own id, which only orders name:
 * that would double the work for the many that have none.
 */
export class RelatedRows {
  /** Hardly any two share a key. A list for each would take longer than all else. */
  readonly #rows = new Map<string, OrderRow | OrderRow[]>();

  add(row: OrderRow): OrderRow {
    for (const key of listKeys(row)) {
      const known = this.#rows.get(key);
      this.#rows.set(key, known ? [known, row].flat() : row);
    }
    return row;
  }

  drop(row: OrderRow): void {
    for (const key of listKeys(row)) {
      const others = [this.#rows.get(key) ?? []].flat().filter((other) => other !== row);
      this.#rows.set(key, others);
    }
  }

  /** Whatever shares the number or an id with it, itself included. */
  list({ number, id, partners }: TransactionLinks): OrderRow[] {
    const found: OrderRow[] = [];
    for (const key of [number, id, partners.order, partners.sale, partners.layaway]) {
      const rows = key && this.#rows.get(key);
      if (rows) found.push(...(Array.isArray(rows) ? rows : [rows]));
    }
    return found;
  }
}

function listKeys(row: OrderRow): string[] {
  const { kind, number, id, partners } = readTransactionLinks(row);
  const keys = [number, kind === "sale" ? "" : id, partners.order, partners.sale, partners.layaway];
  return keys.filter(Boolean);
}
