import { isNumber, type Print } from "../print";

export interface Column {
  start: number;
  end: number;
}

interface Heading extends Print {
  /** What the column must contain. A product needs a name and numbers. */
  holds: "names" | "numbers" | "anything";
}

/** All values of a column, as they are printed. */
interface PrintedColumn extends Print {
  hasNumbers: boolean;
}

interface Plan {
  cost: number;
  /** The number of printed columns that belong to each heading. */
  shares: number[];
}

/**
 * Assigns the printed columns to the headings, in their order. The assignment keeps headings and columns as close
 * together as possible and gives every name and number a column. A heading without anything printed below it gets
 * undefined.
 */
export function matchColumns(
  headings: readonly Heading[],
  prints: readonly Print[],
  letter: number,
): (Column | undefined)[] {
  const printed = prints.map((print) => {
    const numbers = print.items.filter(isNumber);
    return { ...print, hasNumbers: numbers.length >= print.items.length / 2 };
  });
  // The loop goes from the last heading to the first. `plans` holds the best assignment of the headings so far, for the
  // printed columns from each index on.
  let plans: (Plan | null)[] = [...printed.map(() => null), { cost: 0, shares: [] }];
  for (const heading of headings.toReversed()) {
    const following = plans;
    plans = following.map((_, from) => {
      const choices = following.slice(from).flatMap((rest, share) => {
        const cost = costOf(heading, headings, printed.slice(from, from + share), letter);
        return rest ? [{ cost: cost + rest.cost, shares: [share, ...rest.shares] }] : [];
      });
      return choices.reduce<Plan | null>((best, plan) => (best && best.cost <= plan.cost ? best : plan), null);
    });
  }
  return toColumns(plans[0]?.shares ?? [], printed);
}

/** The costs of bad assignments. Like all costs, they are measured in widths of a letter. */
const COST_OF = { emptyColumn: 2, missingValues: 60, wrongValues: 80 };

function costOf(
  heading: Heading,
  headings: readonly Heading[],
  columns: readonly PrintedColumn[],
  letter: number,
): number {
  if (columns.length === 0) return heading.holds === "anything" ? COST_OF.emptyColumn : COST_OF.missingValues;
  const costs = columns.map((column) => {
    const behind = Math.max(0, column.left - heading.right);
    // Values rarely end before their heading begins, so that costs twice as much.
    const before = 2 * Math.max(0, heading.left - column.right);
    const isElsewhere = behind + before > 0 && headings.some((other) => overlap(other, column));
    const isWrong = isElsewhere || (heading.holds === "numbers" && !column.hasNumbers);
    return (behind + before) / letter + (isWrong ? COST_OF.wrongValues : 0);
  });
  return costs.reduce((sum, cost) => sum + cost, 0);
}

function overlap(one: Print, other: Print): boolean {
  return one.left < other.right && other.left < one.right;
}

/** Returns the range of each column. It reaches to the middle of the gap between it and the next one. */
function toColumns(shares: readonly number[], printed: readonly Print[]): (Column | undefined)[] {
  const borderBefore = (index: number) => {
    const [left, right] = [printed[index - 1], printed[index]];
    if (!left) return Number.NEGATIVE_INFINITY;
    return right ? (left.right + right.left) / 2 : Number.POSITIVE_INFINITY;
  };
  let from = 0;
  return shares.map((share) => {
    const start = from;
    from += share;
    return share > 0 ? { start: borderBefore(start), end: borderBefore(from) } : undefined;
  });
}
