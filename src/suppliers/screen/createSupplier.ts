import { toLowerText } from "../../core/rules/text";
import { getSupplierName, normalizeSupplierText } from "../supplierRecord";
import { tellFailure } from "./supplierErrors";
import type { SuppliersPanel } from "./suppliersPanel";

/**
 * Creates a supplier for a form that stays open, and returns the id. Returns the existing supplier's id when the name
 * is known, and an empty text after a failure.
 */
export async function createSupplier(
  { shell, suppliers }: Pick<SuppliersPanel, "shell" | "suppliers">,
  typed: string,
): Promise<string> {
  const name = normalizeSupplierText(typed);
  const namesake = suppliers.find((supplier) => name && toLowerText(getSupplierName(supplier)) === toLowerText(name));
  if (namesake) return namesake.id;
  let id = "";
  await tellFailure(shell, async () => {
    ({ id } = await shell.actions.onSaveSupplier({ name }));
  });
  return id;
}
