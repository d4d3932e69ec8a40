import { useState } from "react";
import { getComponentItemKey, readComponentStock } from "../../../pos/stock/componentStock";
import { UnitStepper } from "../../../ui/controls/UnitStepper";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { listPhotos } from "../../model/productPhotos";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../../model/productRecord";
import { getConsumption, setConsumption } from "../recipe";
import type { RecipeTexts } from "./recipeTexts";

interface RequirementRowsProps {
  group: InventoryProduct;
  requirements: readonly ComponentRequirement[];
  change: (requirements: ComponentRequirement[]) => void;
  texts: RecipeTexts;
  photoShape: string;
}

/** What each unit sold takes from a group. */
export function RequirementRows({ group, requirements, change, texts, photoShape }: RequirementRowsProps) {
  const { componentItems = [] } = group;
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
          const place = { groupId: group.id, componentId: getComponentItemKey(item) };
          return (
            <RequirementRow
              key={place.componentId}
              item={item}
              quantity={getConsumption(requirements, place)}
              change={(quantity) => change(setConsumption(requirements, place, quantity))}
              stockText={texts.stock}
              photoShape={photoShape}
            />
          );
        })}
      </ul>
    </section>
  );
}

interface RequirementRowProps {
  item: ComponentItem;
  quantity: number;
  change: (quantity: number) => void;
  stockText: string;
  photoShape: string;
}

function RequirementRow({ item, quantity, change, stockText, photoShape }: RequirementRowProps) {
  const name = item.name || "componente";
  /** While it is typed: a recipe takes 0,25 of a kilo, and begins with a 0 that would be nothing. */
  const [typed, setTyped] = useState<string>();
  return (
    <li className="flex items-center gap-3 border-line border-t py-2 pr-2 pl-3">
      {listPhotos(item).length > 0 && (
        <InventoryMediaImage product={item} alt={name} className={`w-10 ${photoShape}`} />
      )}
      <div className="min-w-0 flex-1">
        <p className="break-words font-medium">{item.name}</p>
        <p className="text-muted text-small tabular-nums">
          {stockText} {readComponentStock(item)}
        </p>
      </div>
      <div className="w-34 shrink-0">
        <UnitStepper
          name={name}
          labels={{
            less: `Restar consumo de ${name}`,
            amount: `Consumo de ${name}`,
            more: `Sumar consumo de ${name}`,
          }}
          placeholder="0"
          allowDecimal
          value={typed ?? (quantity ? String(quantity) : "")}
          onChange={(text) => {
            setTyped(text);
            change(Number(text) || 0);
          }}
          onBlur={() => setTyped(undefined)}
        />
      </div>
    </li>
  );
}
