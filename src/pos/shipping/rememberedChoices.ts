import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { getShippingKey } from "../../shipping/shippingKey";

type InsuranceType = "seguro99" | "seguro99plus";

/** The insurance that was last chosen, for a parcel whose money is collected; none for any other. */
export function readInsurance(storeId: string, isCollected: boolean): Record<InsuranceType, boolean> {
  const isBasic = readStored(getShippingKey("insurance-type", storeId)) === "seguro99";
  return { seguro99: isCollected && isBasic, seguro99plus: isCollected && !isBasic };
}

export function rememberInsuranceType(storeId: string, type: InsuranceType): void {
  writeStored(getShippingKey("insurance-type", storeId), type);
}

export const isCollectionNoticeDismissed = (storeId: string) =>
  readStored(getShippingKey("cod-quote-notice", storeId)) === "1";

export function dismissCollectionNotice(storeId: string): void {
  writeStored(getShippingKey("cod-quote-notice", storeId), "1");
}

/** Whether the guide of what was just sold is asked for at once. */
export type PostSaleGuideAnswer = "generate" | "skip";

/** The remembered answer. Undefined if the question is to be asked each time. */
export function readPostSaleGuideAnswer(storeId: string): PostSaleGuideAnswer | undefined {
  const answer = readStored(getShippingKey("post-sale-guide", storeId));
  return answer === "generate" || answer === "skip" ? answer : undefined;
}

export function rememberPostSaleGuideAnswer(storeId: string, answer: PostSaleGuideAnswer): void {
  writeStored(getShippingKey("post-sale-guide", storeId), answer);
}
