/*
 * Offers the store's money settings as two separate blocks, one for the currency's code and symbol
 * and one for decimals. Both show what is in values and report edits through change, without state
 * of their own, so a parent can place either one alone. Switching decimals also settles how many
 * there are, so the two fields travel in one change.
 */
import type { MoneyValues } from "../../store-settings/moneySettings";
import { ChoiceSetting, FieldGrid, NumberSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../ui/controls/TypedTextField";

/**
 * Only these two props are picked, so a caller needs no more of a section's props to show a block.
 */
type MoneyProps = Pick<SettingsSectionProps<MoneyValues>, "values" | "change">;

/**
 * Here read turns the typed text into the value that onChange receives, so "cop" arrives in values
 * as "COP". The uppercase class affects the look alone; the stored capitals come from read.
 */
export function CurrencyBlock({ values, change }: MoneyProps) {
  return (
    <SettingsBlock title="Dinero">
      <FieldGrid>
        <TypedTextField
          id="store-currency"
          label="Moneda"
          placeholder="COP"
          maxLength={4}
          inputClassName="uppercase"
          value={values.currencyCode}
          read={(typed) => typed.toUpperCase()}
          onChange={(currencyCode) => change({ currencyCode })}
        />
        <QuorviTextField
          id="store-currency-symbol"
          label="Simbolo de moneda"
          placeholder="$"
          maxLength={5}
          value={values.currencySymbol}
          onChange={({ target }) => change({ currencySymbol: target.value })}
        />
      </FieldGrid>
    </SettingsBlock>
  );
}

/**
 * The literal types from the const assertion are what ties a picked option to the two separators,
 * instead of to any string.
 */
const SEPARATORS = [
  { value: "comma", label: "Coma" },
  { value: "dot", label: "Punto" },
] as const;

/**
 * Stands in when the switch is used and no usable count is there: an empty entry or 0 becomes 2,
 * while 3 stays 3.
 */
const USUAL_DECIMALS = 2;

/**
 * The places and the separator are mounted only while decimals are on. The fallback runs when the
 * switch is flipped, not while the count is being typed, so a cashier can empty the field and type
 * a new number without a 2 jumping in.
 */
export function DecimalsBlock({ values, change }: MoneyProps) {
  return (
    <SettingsBlock title="Decimales">
      <QuorviSwitch
        label="Activar decimales"
        checked={values.currencyDecimalsEnabled}
        onChange={({ target }) =>
          change({
            currencyDecimalsEnabled: target.checked,
            // An empty choice would mean no decimals at all.
            currencyDecimalPlaces: Number(values.currencyDecimalPlaces) || USUAL_DECIMALS,
          })
        }
      />
      {values.currencyDecimalsEnabled && (
        <FieldGrid>
          <NumberSetting
            label="Cantidad de decimales"
            value={values.currencyDecimalPlaces}
            onChange={(currencyDecimalPlaces) => change({ currencyDecimalPlaces })}
          />
          <ChoiceSetting
            label="Separador decimal"
            value={values.currencyDecimalSeparator}
            options={SEPARATORS}
            onChange={(currencyDecimalSeparator) => change({ currencyDecimalSeparator })}
          />
        </FieldGrid>
      )}
    </SettingsBlock>
  );
}
