/*
 * Lists the components of one group, each with its stock and a field for the quantity that one
 * sold unit uses up. The quantities are looked up in the caller's list of requirements, and an
 * edit sends a whole new list back through `change`. A row keeps only the text being typed, and
 * otherwise shows the stored number.
 */
import { type ReactNode, useState } from "react";
import { getInventoryThumbnailUrl, listPhotos } from "../../../goods/model/productPhotos";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../../../goods/model/productRecord";
import { getComponentItemKey, readComponentStock } from "../../../goods/stock/componentStock";
import { isKeptInWholeUnits } from "../../../goods/stock/productWeightPricing";
import { FieldFrame } from "../../../ui/controls/FieldFrame";
import { UnitStepper } from "../../../ui/controls/UnitStepper";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { getConsumption, setConsumption } from "../recipe";
import type { RecipeTexts } from "./recipeTexts";

interface RequirementRowsProps {
  group: InventoryProduct;
  /**
   * May also hold the requirements of other groups. Pass the complete list, because the result of
   * an edit is built from it and replaces it.
   */
  requirements: readonly ComponentRequirement[];
  change: (requirements: ComponentRequirement[]) => void;
  texts: RecipeTexts;
  photoShape: string;
}

/** Sets how much each sold unit takes from a group. */
export function RequirementRows({ group, requirements, change, texts, photoShape }: RequirementRowsProps) {
  const { componentItems = [] } = group;
  // One component with a photo is enough to give each row a place for one. If none has a photo,
  // the rows leave no gap.
  const hasPhotos = componentItems.some((item) => listPhotos(item).length > 0);
  return (
    <section className="rounded-card border border-line">
      <h3 className="flex items-baseline justify-between gap-3 px-3 py-2">
        <span className="min-w-0 font-medium">{group.name || texts.unnamedGroup}</span>
        <span className="shrink-0 text-muted text-small">
          {componentItems.length} {texts.components}
        </span>
      </h3>
      {componentItems.length === 0 && <p className="px-3 pb-3 text-muted text-small">{texts.emptyGroup}</p>}
      <ul>
        {componentItems.map((item) => {
          // Names a requirement by group and component together, for reading as well as for
          // writing. The component's key also identifies the row, so it has to be unique within
          // the group.
          const place = { groupId: group.id, componentId: getComponentItemKey(item) };
          const photo = { product: group, src: getInventoryThumbnailUrl(group, listPhotos(item)[0] ?? "") };
          return (
            <RequirementRow
              key={place.componentId}
              item={item}
              quantity={getConsumption(requirements, place)}
              change={(quantity) => change(setConsumption(requirements, place, quantity))}
              stockText={texts.stock}
              photo={hasPhotos && <InventoryMediaImage {...photo} className={`w-10 ${photoShape}`} iconSize={20} />}
            />
          );
        })}
      </ul>
    </section>
  );
}

interface RequirementRowProps {
  item: ComponentItem;
  /**
   * Zero means that nothing is taken. The field then stays empty and shows its placeholder.
   */
  quantity: number;
  change: (quantity: number) => void;
  stockText: string;
  /**
   * The photo, or an empty space of the same size if others in the list have one. So all names begin at the same place.
   */
  photo: ReactNode;
}

function RequirementRow({ item, quantity, change, stockText, photo }: RequirementRowProps) {
  // The fallback is for the labels of the stepper, which would otherwise end in nothing.
  const name = item.name || "componente";
  /** The text while it is typed. A recipe may take 0,25 of a kilo, and the first 0 alone would mean none. */
  const [typed, setTyped] = useState<string>();
  return (
    <li className="flex items-center gap-3 border-line border-t py-2 pr-2 pl-3">
      {photo}
      <div className="min-w-0 flex-1">
        <p className="break-words font-medium">{item.name}</p>
        <p className="text-muted text-small tabular-nums">
          {stockText} {readComponentStock(item)}
        </p>
      </div>
      <FieldFrame isGroup className="w-34 shrink-0">
        <UnitStepper
          name={name}
          labels={{
            less: `Restar consumo de ${name}`,
            amount: `Consumo de ${name}`,
            more: `Sumar consumo de ${name}`,
          }}
          placeholder="0"
          allowDecimal
          isCount={isKeptInWholeUnits({}, readComponentStock(item))}
          value={typed ?? (quantity ? String(quantity) : "")}
          onChange={(text) => {
            // Keeps the text apart from the number. While 0.25 is typed, "0" and "0." both store
            // 0, which alone would be shown as an empty field and lose what was typed. Leaving the
            // field drops the text, and the stored number shows again.
            setTyped(text);
            // An empty text gives 0, and so does one that can't be read as a number, so NaN never
            // gets into the recipe.
            change(Number(text) || 0);
          }}
          onBlur={() => setTyped(undefined)}
        />
      </FieldFrame>
    </li>
  );
}
