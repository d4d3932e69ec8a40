import { toLowerText } from "../../core/rules/text";
import { getSupplierName, normalizeSupplierText } from "../supplierRecord";
import { tellFailure } from "./supplierErrors";
import type { SuppliersPanel } from "./suppliersPanel";

/** For a form that stays open: the id of the new supplier, or of the one who has that name already. Empty after a failure. */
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
