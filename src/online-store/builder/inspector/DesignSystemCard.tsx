/*
 * Shows the shared design values as fields and reports how well their colours contrast. The card
 * keeps no state: it reads everything from `designSystem`, and each edit goes up through
 * `onThemePatch` as a copy with one value changed. The new look appears once the parent passes the
 * changed system back, and the contrast audit is then computed again from it. The tables above the
 * component decide which fields exist and which keys they write.
 */
import { Fragment } from "react";
import { auditPremiumDesignContrast } from "../../../store-design/designSystem/contrast";
import type { PremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import { PremiumColorField, PremiumField, PremiumTextInput } from "../controls/fields";
import { PanelCard, ReadinessBadge } from "../controls/panelParts";
import type { Patch } from "../editingOperations";
import { ChoiceField, choicesOf, Note, SelectField } from "./InspectorParts";
import type { InspectorActions } from "./inspectorProps";

interface DesignSystemCardProps extends Pick<InspectorActions, "onThemePatch"> {
  designSystem: PremiumDesignSystem;
}

type Tokens = PremiumDesignSystem["tokens"];

/**
 * Each `token` is both the key that is read from `tokens.color` and the key that is written back,
 * so a new row needs an existing colour token.
 */
const COLORS: readonly { token: keyof Tokens["color"]; label: string }[] = [
  { token: "surface", label: "Superficie" },
  { token: "surfaceMuted", label: "Superficie suave" },
  { token: "border", label: "Bordes" },
  { token: "focus", label: "Foco accesible" },
  { token: "onPrimary", label: "Texto sobre principal" },
];

const SIZES = ["sm", "md", "lg"] as const;

/**
 * `group` picks the token group to read and write, and `marks` is spread onto the row as data
 * attributes. With three sizes for each group, this makes six number fields. `max` goes to the
 * input only; the card itself doesn't clamp what is typed.
 */
const SCALES = [
  { group: "spacing", label: "Espacio", max: 240, marks: { "data-premium-builder-spacing-tokens": "true" } },
  { group: "radius", label: "Radio", max: 999, marks: { "data-premium-builder-radius-tokens": "true" } },
] as const;

const REDUCED_MOTION = choicesOf({
  disable: "Desactivar",
  "essential-only": "Solo esencial",
  allow: "Permitir",
});

/** What happens when the pointer rests on a button or a card. */
const HOVERS = [
  {
    recipe: "button",
    property: "transform",
    label: "Hover boton",
    fallback: "translateY(-2px)",
    options: choicesOf({ none: "Sin movimiento", "translateY(-2px)": "Elevar", "scale(1.02)": "Escalar" }),
  },
  {
    recipe: "card",
    property: "boxShadow",
    label: "Hover tarjeta",
    fallback: "$shadow.md",
    options: choicesOf({
      "$shadow.none": "Sin sombra",
      "$shadow.sm": "Suave",
      "$shadow.md": "Media",
      "$shadow.lg": "Profunda",
    }),
  },
] as const;

/**
 * Captions by the id of a contrast check. The type allows any text as a key, so a check whose id
 * isn't listed here compiles, but gets an empty caption.
 */
const CONTRASTS: Readonly<Record<string, string>> = {
  "body-text": "Texto sobre el fondo",
  "primary-button": "Botón principal",
  "secondary-button": "Botón secundario",
};

/**
 * Edits the values that all pages share. A patch always holds the whole design system and replaces the previous one.
 */
export function DesignSystemCard({ designSystem, onThemePatch }: DesignSystemCardProps) {
  const { tokens, motion, recipes } = designSystem;
  // Computed on each render, so the badge and the list of ratios belong to the same colours. A
  // check without a ratio is shown as a dash.
  const contrast = auditPremiumDesignContrast(designSystem);
  // Merges at the top level only. Whoever changes something deeper must pass the complete
  // `tokens`, `motion` or `recipes`, or the neighbouring values are lost.
  const patch = (changes: Patch<PremiumDesignSystem>) =>
    onThemePatch({ designSystem: { ...designSystem, ...changes } });
  // Copies the group and swaps one token: ("radius", "lg", "24") leaves `sm`, `md` and the other
  // groups as they were. The value stays the text of the input, also for numbers, so turning it
  // into a number within its range is up to the receiver.
  const setToken = (group: "color" | "spacing" | "radius", token: string, value: string) =>
    patch({ tokens: { ...tokens, [group]: { ...tokens[group], [token]: value } } });
  // Choosing "scale(1.02)" for the button writes `recipes.button.states.hover.transform`. Each
  // level on that path is copied, so the other hover properties, the other states and the card's
  // recipe are kept, and the object from the props isn't mutated.
  const setHover = (name: "button" | "card", property: string, value: string) => {
    const recipe = recipes[name];
    const states = { ...recipe.states, hover: { ...recipe.states.hover, [property]: value } };
    patch({ recipes: { ...recipes, [name]: { ...recipe, states } } });
  };
  return (
    <PanelCard
      title="Tokens semanticos"
      text="Controla superficies, bordes, foco, escalas y estados desde un solo sistema."
      aside={<ReadinessBadge isReady={contrast.passes} labels={["Contraste OK", "Revisar contraste"]} />}
      data-premium-builder-design-system="true"
    >
      <Note>
        Estos valores son para las secciones de diseño libre. Las demás eligen solas colores que se leen bien.
      </Note>
      <div data-premium-builder-semantic-colors="true" className="flex flex-col gap-1.5">
        {COLORS.map(({ token, label }) => (
          <PremiumColorField
            key={token}
            label={label}
            value={tokens.color[token]}
            onChange={({ target }) => setToken("color", token, target.value)}
          />
        ))}
      </div>
      {SCALES.map(({ group, label, max, marks }) => (
        <div key={group} {...marks} className="grid grid-cols-3 gap-2">
          {SIZES.map((size) => (
            <PremiumField key={size} label={`${label} ${size}`}>
              <PremiumTextInput
                type="number"
                min={0}
                max={max}
                value={tokens[group][size]}
                onChange={({ target }) => setToken(group, size, target.value)}
              />
            </PremiumField>
          ))}
        </div>
      ))}
      <ChoiceField
        label="Movimiento reducido"
        name="design-reduced-motion"
        value={motion.reducedMotion}
        options={REDUCED_MOTION}
        onChange={(reducedMotion) => patch({ motion: { ...motion, reducedMotion } })}
      />
      <div data-premium-builder-interaction-states="true" className="grid grid-cols-2 gap-2">
        {HOVERS.map(({ recipe, property, label, fallback, options }) => (
          <SelectField
            key={recipe}
            label={label}
            value={String(recipes[recipe].states.hover[property] ?? fallback)}
            options={options}
            onChange={(value) => setHover(recipe, property, value)}
          />
        ))}
      </div>
      <dl data-premium-builder-contrast-audit="true" className="grid grid-cols-[1fr_auto] gap-x-2 gap-y-1 text-small">
        {contrast.checks.map(({ id, ratio, passes }) => (
          <Fragment key={id}>
            <dt className="text-muted">{CONTRASTS[id]}</dt>
            <dd className={`font-medium tabular-nums ${passes ? "text-good" : "text-warn"}`}>
              {ratio === null ? "—" : `${ratio}:1`}
            </dd>
          </Fragment>
        ))}
      </dl>
    </PanelCard>
  );
}
