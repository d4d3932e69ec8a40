import { toText } from "../../core/rules/text";
import { GuideView } from "./GuideView";
import { getGuideState } from "./guideState";
import { QuoteEditor } from "./QuoteEditor";
import type { ShippingPanelProps } from "./shippingPanelProps";

/**
 * Prepares a parcel with 99Envios. Place it directly in a `QuorviModal`, which scrolls it and shows its buttons in the
 * footer.
 */
export function ShippingPanel(props: ShippingPanelProps) {
  const guide = getGuideState(props);
  if (guide.isAwaited || (props.readOnlyGuide && guide.exists)) return <GuideView {...props} guide={guide} />;
  // The key resets the panel for each order, because what was unlocked or typed for one doesn't apply to the next.
  return <QuoteEditor key={toText(props.order.id)} {...props} guide={guide} />;
}
