import { type CartPrompt, splitCampaignQuestions } from "../../cart/cartOutcome";
import { usePosSale } from "../../state/PosSaleProvider";
import { CodeChoiceDialog } from "./CodeChoiceDialog";
import { ConfiguratorDialog } from "./ConfiguratorDialog";
import { ProductCampaignPrompt } from "./ProductCampaignPrompt";
import { WeightDialog } from "./WeightDialog";

/** Whatever the cart has to know before a product goes in. The newest question lies over those it came up in. */
export function CartPromptDialogs() {
  const newest = usePosSale(({ prompt }) => prompt);
  return listOpenPrompts(newest).map((prompt, depth) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a question keeps its depth for as long as it is open
    <PromptDialog key={`${depth}:${prompt.kind}:${nameSubject(prompt)}`} prompt={prompt} />
  ));
}

/** Questions about campaign prices that wait behind another one aren't shown: its answer holds for them too. */
function listOpenPrompts(prompt: CartPrompt | null | undefined): CartPrompt[] {
  if (!prompt) return [];
  const behind = prompt.kind === "campaign-price" ? splitCampaignQuestions(prompt.behind).others : prompt.behind;
  return [...listOpenPrompts(behind), prompt];
}

/** The campaign that is chosen for one product isn't taken over for the next. */
const nameSubject = (prompt: CartPrompt): string =>
  prompt.kind === "campaign-price" ? `${prompt.product.id}:${prompt.selection.variantId ?? ""}` : "";

function PromptDialog({ prompt }: { prompt: CartPrompt }) {
  switch (prompt.kind) {
    case "configurator":
      return <ConfiguratorDialog prompt={prompt} />;
    case "weight":
      return <WeightDialog prompt={prompt} />;
    case "code-choice":
      return <CodeChoiceDialog prompt={prompt} />;
    case "campaign-price":
      return <ProductCampaignPrompt prompt={prompt} />;
  }
}
