import { isRecord } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";

const PRINTED_KEY = "acceso";

/**
 * Removes a table's printed key from the address, and from the earlier addresses to which "back" leads. Otherwise a
 * guest who shares the link of a dish would also share the access to their table.
 */
export function hidePrintedKey(): void {
  hideHere();
  window.removeEventListener("popstate", hideHere);
  window.addEventListener("popstate", hideHere);
}

function hideHere(): void {
  const { state } = history;
  const beneath = isRecord(state) && { beneath: asArray(state.beneath).map(toText).map(withoutKey) };
  const address = location.pathname + location.search + location.hash;
  history.replaceState(beneath ? { ...state, ...beneath } : state, "", withoutKey(address));
}

/** Removes only the key from an address. Everything else stays exactly as it is. */
const withoutKey = (address: string): string =>
  address.replace(new RegExp(`([?&])${PRINTED_KEY}=[^&#]*(&?)`), (_, before: string, after: string) =>
    after ? before : "",
  );
