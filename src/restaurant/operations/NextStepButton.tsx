import { type QuorviButtonProps, QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";

/**
 * The next step of a card's order. It is pressed all evening, in passing and with wet hands. A card has one at most.
 */
export function NextStepButton(props: QuorviButtonProps) {
  return <QuorviPrimaryButton {...props} className="min-h-14 grow basis-60 text-title" iconSize={24} />;
}
