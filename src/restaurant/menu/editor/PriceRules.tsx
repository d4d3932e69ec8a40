import { Plus } from "lucide-react";
import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { formatMoney, parseAmount } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { MOST_SCHEDULE_PRICES } from "../../../goods/menu/gastronomyProfile";
import { restaurantPriceChannels, type SchedulePrice } from "../../../goods/menu/menuData";
import { readOwnPrice } from "../../../goods/menu/sizePrices";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { TypedNumberField } from "../../../ui/controls/TypedNumberField";
import { type ProfileEdit, replaceAt } from "./profileEdit";
import { SchedulePriceFields } from "./SchedulePriceFields";

interface PriceRulesProps extends ProfileEdit {
  /** Missing if the menu no longer has the dish. */
  dish?: InventoryProduct;
}

/** What the dish costs elsewhere than on the card, and at some hours. */
export function PriceRules({ profile, change, dish }: PriceRulesProps) {
  const { channelPrices, schedulePrices } = profile;
  const [openBlock, setOpenBlock] = useState("");
  const [openRule, setOpenRule] = useState("");
  const toggle = (block: string) => setOpenBlock(block === openBlock ? "" : block);
  const price = toAmount(dish?.price);
  const hasOwnSizes = getSelectableVariants(dish ?? {}).some((size) => readOwnPrice(size) !== undefined);
  const addSizes = (text: string) =>
    hasOwnSizes ? `${text} Las presentaciones con precio propio lo conservan.` : text;
  const ownPrices = restaurantPriceChannels.filter(({ value }) => toAmount(channelPrices[value]) > 0);
  const add = () => {
    const rule = createHappyHour(`price-${generateShortId()}`, price);
    change({ schedulePrices: [...schedulePrices, rule] });
    setOpenRule(rule.id);
  };
  return (
    <>
      <FoldedBlock
        title="Precios por canal"
        text={addSizes("Vacío cobra el precio del plato.")}
        badge={ownPrices.map(({ label }) => label).join(" · ")}
        isOpen={openBlock === "channels"}
        onToggle={() => toggle("channels")}
      >
        <div className="quorvi-field-row grid grid-cols-2 gap-3 sm:grid-cols-4">
          {restaurantPriceChannels.map(({ value, label }) => (
            <TypedNumberField
              key={value}
              isMoney
              label={label}
              placeholder={price > 0 ? formatMoney(price) : "Precio base"}
              value={toAmount(channelPrices[value]) || ""}
              read={(typed) => parseAmount(typed) || ""}
              onChange={(own) => change({ channelPrices: { ...channelPrices, [value]: own } })}
            />
          ))}
        </div>
      </FoldedBlock>
      <FoldedBlock
        title="Promociones y happy hour"
        text={addSizes(
          "Precio automático por fechas, días, horario y canal. Si coinciden varias reglas, gana el menor precio; la prioridad desempata.",
        )}
        badge={schedulePrices.length > 0 ? String(schedulePrices.length) : ""}
        isOpen={openBlock === "hours"}
        onToggle={() => toggle("hours")}
      >
        {schedulePrices.map((rule, index) => (
          <SchedulePriceFields
            key={rule.id}
            rule={rule}
            position={index + 1}
            isOpen={rule.id === openRule}
            onToggle={() => setOpenRule(rule.id === openRule ? "" : rule.id)}
            onChange={(patch) => change({ schedulePrices: replaceAt(schedulePrices, index, patch) })}
            onRemove={() => change({ schedulePrices: schedulePrices.toSpliced(index, 1) })}
          />
        ))}
        <QuorviSecondaryButton
          icon={Plus}
          disabled={schedulePrices.length >= MOST_SCHEDULE_PRICES}
          onClick={add}
          className="self-start"
        >
          Promoción
        </QuorviSecondaryButton>
      </FoldedBlock>
    </>
  );
}

const createHappyHour = (id: string, price: number): SchedulePrice => ({
  id,
  label: "Happy hour",
  badge: "Happy hour",
  kind: "happy_hour",
  priority: 0,
  enabled: true,
  startsOn: "",
  endsOn: "",
  days: [],
  start: "17:00",
  end: "19:00",
  channels: ["table"],
  price,
});
