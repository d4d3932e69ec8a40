import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { Match } from "./query";
import { type QueryField, readQueryField } from "./queryFields";
import { isNumber, numberIn } from "./valueOrder";
import { encodeDouble, encodeNumber, type Fields, type Value } from "./values";

/** Returns the requested counts, sums and averages, each under the name that the client gave it. */
export function aggregate(matches: Match[], collection: string, aggregations: unknown): Fields {
  if (!Array.isArray(aggregations)) throw new ServiceError("INVALID_ARGUMENT", "The request asks for no aggregation.");
  const results = aggregations.map((aggregation: unknown, index): [string, Value] => {
    const { alias, count, sum, avg } = isRecord(aggregation) ? aggregation : {};
    const name = typeof alias === "string" ? alias : `field_${index + 1}`;
    if (count) return [name, encodeNumber(matches.length)];
    const total = addUp(matches, readQueryField(readAddedField(sum, avg), collection));
    return [name, sum ? total.sum : total.average];
  });
  return Object.fromEntries(results);
}

/**
 * Lists the fields that are summed or averaged. They are read from an index, which lacks documents without these
 * fields.
 */
export function listAddedFields(aggregations: unknown): string[] {
  if (!Array.isArray(aggregations)) return [];
  const fields = aggregations.filter(isRecord).map(({ sum, avg }) => readAddedField(sum, avg));
  return fields.filter(isRecord).map(({ fieldPath }) => String(fieldPath));
}

function readAddedField(sum: unknown, average: unknown): unknown {
  return isRecord(sum) ? sum.field : isRecord(average) ? average.field : undefined;
}

/** Adds up a field. Only numbers count. Without any, the sum is 0 and there is no average. */
function addUp(matches: Match[], field: QueryField): { sum: Value; average: Value } {
  const values = matches.flatMap(({ id, document }) => field.valueIn(id, document.fields) ?? []).filter(isNumber);
  const sum = values.reduce((total, value) => total + numberIn(value), 0);
  const isWhole = values.every((value) => "integerValue" in value);
  return {
    sum: isWhole ? encodeNumber(sum) : encodeDouble(sum),
    average: values.length > 0 ? encodeDouble(sum / values.length) : { nullValue: null },
  };
}
