import { resolveAddress } from "../core/settings/catalogRoute";

/** How a table's printed code opens the menu. They must survive every step that a guest takes in the catalog. */
const MENU_PARAMS = ["servicio", "mesa", "acceso"];

export function carryRestaurantMenuParams(targetPath = "/", address = globalThis.location?.href ?? ""): string {
  const target = resolveAddress(targetPath || "/");
  const source = resolveAddress(address);
  if (!target || !source) return targetPath || "/";
  for (const name of MENU_PARAMS) {
    const value = source.searchParams.get(name);
    if (value) target.searchParams.set(name, value);
  }
  return target.pathname + target.search + target.hash;
}
