import { hasGuideJobProgress } from "../../../core/runtime/guideJobProgress";
import type { ShippingDesk } from "../shippingDesk";
import { listPendingGuides } from "./pendingGuides";
import { printPendingGuides } from "./printPendingGuides";

/** Asks first whether the missing guides are to be made: the store pays for them. */
export function startPendingGuidesPrint(desk: ShippingDesk): Promise<void> | undefined {
  if (hasGuideJobProgress()) return undefined;
  if (listPendingGuides(desk).awaiting.length === 0) return printPendingGuides(desk);
  desk.state.setState({ guideBatchQuestion: "missing" });
  return undefined;
}

/** Those that are there can still be printed. */
export function declineMissingGuides(desk: ShippingDesk): void {
  desk.state.setState({ guideBatchQuestion: listPendingGuides(desk).ready.length > 0 ? "ready" : "" });
}

export function answerGuideBatchQuestion(desk: ShippingDesk, generateMissingGuides: boolean): void {
  desk.state.setState({ guideBatchQuestion: "" });
  void printPendingGuides(desk, generateMissingGuides);
}
