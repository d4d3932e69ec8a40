import { toText } from "../../core/rules/text";
import { GuideView } from "./GuideView";
import { getGuideState } from "./guideState";
import { QuoteEditor } from "./QuoteEditor";
import type { ShippingPanelProps } from "./shippingPanelProps";

/**
 * Where a parcel is prepared with 99Envios. It belongs right into a `QuorviModal`, whose body scrolls it and whose foot holds
 * its buttons.
 */
export function ShippingPanel(props: ShippingPanelProps) {
  const guide = getGuideState(props);
  if (guide.isAwaited || (props.readOnlyGuide && guide.exists)) return <GuideView {...props} guide={guide} />;
  // What was unlocked or typed for one order says nothing of the next.
  return <QuoteEditor key={toText(props.order.id)} {...props} guide={guide} />;
}
