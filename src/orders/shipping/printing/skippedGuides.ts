import type { Fields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import type { SkippedGuide } from "../shippingDesk";

export const skipGuide = ({ orderNumber, id }: Fields, reason: string): SkippedGuide => ({
  orderNumber: firstText(orderNumber, id),
  reason,
});

export const describeSkippedGuide = ({ orderNumber, reason }: SkippedGuide) => `Pedido ${orderNumber}: ${reason}`;

const MOST_REASONS = 3;

/** Adds the reasons to a notice. It is gone after some seconds, so that nobody could read them all. */
export const addReasons = (text: string, skipped: readonly SkippedGuide[]): string =>
  [text, ...skipped.slice(0, MOST_REASONS).map(describeSkippedGuide)].join(" ");
