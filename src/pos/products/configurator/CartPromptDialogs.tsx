import type { CartPrompt } from "../../cart/cartOutcome";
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
    <PromptDialog key={`${depth}:${prompt.kind}`} prompt={prompt} />
  ));
}

function listOpenPrompts(prompt: CartPrompt | null | undefined): CartPrompt[] {
  return prompt ? [...listOpenPrompts(prompt.behind), prompt] : [];
}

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
