import { hasGuideJobProgress } from "../../../core/runtime/guideJobProgress";
import type { ShippingDesk } from "../shippingDesk";
import { listPendingGuides } from "./pendingGuides";
import { printPendingGuides } from "./printPendingGuides";

/** Asks first whether the missing guides are to be made: the store pays for them. */
export function startPendingGuidesPrint(desk: ShippingDesk): void {
  if (hasGuideJobProgress()) return;
  if (listPendingGuides(desk).awaiting.length > 0) desk.state.setState({ guideBatchQuestion: "missing" });
  else printInBackground(desk, false);
}

/** Makes no missing guides. Those that are there can still be printed. */
export function declineMissingGuides(desk: ShippingDesk): void {
  desk.state.setState({ guideBatchQuestion: listPendingGuides(desk).ready.length > 0 ? "ready" : "" });
}

/** The page is free meanwhile: a notice tells how far it is. */
export function printInBackground(desk: ShippingDesk, generateMissingGuides: boolean): void {
  desk.state.setState({ guideBatchQuestion: "", view: "" });
  void printPendingGuides(desk, generateMissingGuides);
}
