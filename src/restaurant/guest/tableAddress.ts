import { sanitizePlainText } from "../../core/rules/text";
import { resolveAddress } from "../../core/settings/catalogRoute";

interface RestaurantTableContext {
  serviceMode: "table" | "delivery";
  /** The table's code; empty when the menu was opened from elsewhere. */
  tableCode: string;
  /** Printed in the table's own code: whoever only types its number can't order there. */
  accessKey: string;
}

/** A table's code opens the table's menu, unless the address asks for the other one. */
export function readRestaurantTableContext(address = globalThis.location?.href ?? ""): RestaurantTableContext {
  const query = resolveAddress(address)?.searchParams;
  const service = sanitizePlainText(query?.get("servicio"), 30).toLowerCase();
  const tableCode = sanitizePlainText(query?.get("mesa"), 80);
  const isForTable = service === "mesa" || (service !== "domicilio" && tableCode !== "");
  return {
    serviceMode: isForTable ? "table" : "delivery",
    tableCode,
    accessKey: sanitizePlainText(query?.get("acceso"), 240),
  };
}
