import { ChevronRight } from "lucide-react";
import { useState } from "react";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { AddonListDialog } from "../../dialogs/AddonListDialog";
import { VariantListDialog } from "../../dialogs/VariantListDialog";
import type { SectionProps } from "../../editorState";
import type { FormStore } from "../formStore";
import type { ProductFormTexts } from "../formTexts";

interface PartsSectionProps extends SectionProps {
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  texts: ProductFormTexts["parts"];
  store: FormStore;
}

/** Shows the buttons for a product's variants and add-ons. Each opens a dialog of its own. */
export function PartsSection({ texts, ...dialog }: PartsSectionProps) {
  const [open, setOpen] = useState<"none" | "variants" | "addons">("none");
  const { variants, addons } = dialog.form;
  const close = () => setOpen("none");
  return (
    <div className="rounded-card border border-line sm:grid sm:grid-cols-2 sm:divide-x sm:divide-line">
      <PartsButton texts={texts.variants} count={variants.length} open={() => setOpen("variants")} />
      <PartsButton texts={texts.addons} count={addons.length} open={() => setOpen("addons")} />
      {open === "variants" && <VariantListDialog {...dialog} onClose={close} />}
      {open === "addons" && <AddonListDialog {...dialog} onClose={close} />}
    </div>
  );
}

interface PartsButtonProps {
  texts: ProductFormTexts["parts"]["variants"];
  count: number;
  open: () => void;
}

function PartsButton({ texts, count, open }: PartsButtonProps) {
  return (
    <button
      type="button"
      onClick={open}
      className="flex w-full items-start gap-3 border-line border-t px-3 py-2 text-left first:border-t-0 hover:bg-surface-2 sm:border-t-0"
    >
      <span className="min-w-0 flex-1">
        <span className="block font-medium">{texts.title}</span>
        <span className="block text-muted text-small">{texts.description}</span>
        <span className="block text-small tabular-nums">
          {count} {texts.count}
        </span>
      </span>
      <ChevronRight size={18} aria-hidden className="shrink-0 self-center text-muted" />
    </button>
  );
}
