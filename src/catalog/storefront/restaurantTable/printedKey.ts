import { isRecord } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";

const PRINTED_KEY = "acceso";

/**
 * Takes a table's printed key out of the address, and out of what the browser's "back" leads to: whoever shares a dish from there
 * doesn't share the table.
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

/** Everything else stays as it is written. */
const withoutKey = (address: string): string =>
  address.replace(new RegExp(`([?&])${PRINTED_KEY}=[^&#]*(&?)`), (_, before: string, after: string) =>
    after ? before : "",
  );
