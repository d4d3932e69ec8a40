/*
 * Draws the editors for benefits, questions and form fields. All three follow one path: the
 * section's settings hold the list, `ItemList` supplies a `change` function for the entry being
 * drawn, and the changed list goes back whole through `onChange`. New entries go to the end with
 * an id worked out from the present list. `AddButton` receives the count and the limit, and the
 * `add` functions do not check the limit themselves.
 */
import type { PremiumFormField } from "../../../../store-design/sectionSettings/formFields";
import { MOST_SECTION_ITEMS } from "../../../../store-design/sectionSettings/sectionSettings";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../../controls/fields";
import { toOption } from "../../controls/lookOptions";
import { PremiumSegmentedControl } from "../../controls/PremiumSegmentedControl";
import { premiumFormFieldTypes, premiumFormFieldVisibilityOptions } from "../contentPresets";
import { Note } from "../InspectorParts";
import { nextPremiumItemId } from "../itemIds";
import { AddButton, ItemList } from "./ItemList";
import type { SectionEditing } from "./sectionEditing";

/**
 * Editors for sections that contain a list. Advice on what to write in a new entry is only a placeholder: as a value,
 * it would be published as the shop's own text.
 */
export function BenefitsEditor({ section, onChange }: SectionEditing<"benefits">) {
  const { title, items } = section.settings;
  // The number in the title is the list's length plus one: with three benefits the new one is
  // "Beneficio 4". After a removal it can match a title already in the list, so entries must be
  // told apart by `id`, not by title.
  const add = () => {
    const id = nextPremiumItemId(items, "benefit");
    onChange({ items: [...items, { id, title: `Beneficio ${items.length + 1}`, text: "" }] });
  };
  // `change` takes just the fields that differ in one entry, such as `{ title }`. What `ItemList`
  // then reports is sent as the new `items`, so it has to include the entries that were not
  // touched.
  return (
    <div className="flex flex-col gap-3">
      <PremiumField label="Titulo interno">
        <PremiumTextInput value={title} onChange={({ target }) => onChange({ title: target.value })} />
      </PremiumField>
      <ItemList kind="benefit" noun="Beneficio" items={items} onChange={(changed) => onChange({ items: changed })}>
        {(item, change, name) => (
          <>
            <PremiumTextInput
              aria-label={name}
              value={item.title}
              onChange={({ target }) => change({ title: target.value })}
            />
            <PremiumTextArea
              aria-label={`Texto de ${name}`}
              rows={2}
              placeholder="Explica aqui un diferencial claro para el cliente."
              value={item.text}
              onChange={({ target }) => change({ text: target.value })}
            />
          </>
        )}
      </ItemList>
      <AddButton
        count={items.length}
        most={MOST_SECTION_ITEMS.benefits}
        marks={{ "data-premium-builder-benefit-add": "true" }}
        onAdd={add}
      >
        Agregar beneficio
      </AddButton>
    </div>
  );
}

export function QuestionsEditor({ section, onChange }: SectionEditing<"faq">) {
  const { title, questions } = section.settings;
  // The answer starts empty, so the advice in the placeholder shows until something is typed. With
  // two questions in the list, the new one reads "Pregunta 3".
  const add = () => {
    const id = nextPremiumItemId(questions, "faq");
    onChange({ questions: [...questions, { id, question: `Pregunta ${questions.length + 1}`, answer: "" }] });
  };
  return (
    <div data-premium-builder-faq-inspector="true" className="flex flex-col gap-3">
      <PremiumField label="Titulo">
        <PremiumTextInput value={title} onChange={({ target }) => onChange({ title: target.value })} />
      </PremiumField>
      <ItemList kind="faq" noun="Pregunta" items={questions} onChange={(changed) => onChange({ questions: changed })}>
        {(item, change, name) => (
          <>
            <PremiumTextInput
              aria-label={name}
              value={item.question}
              onChange={({ target }) => change({ question: target.value })}
            />
            <PremiumField label="Respuesta">
              <PremiumTextArea
                rows={3}
                placeholder="Respuesta breve para el cliente."
                value={item.answer}
                onChange={({ target }) => change({ answer: target.value })}
              />
            </PremiumField>
          </>
        )}
      </ItemList>
      <AddButton count={questions.length} most={MOST_SECTION_ITEMS.questions} onAdd={add}>
        Agregar pregunta
      </AddButton>
    </div>
  );
}

/**
 * Converted once when the module loads, so the controls of all form fields share the same option
 * arrays.
 */
const fieldTypes = premiumFormFieldTypes.map(toOption);
const visibilities = premiumFormFieldVisibilityOptions.map(toOption);

export function FormEditor({ section, onChange }: SectionEditing<"newsletter">) {
  const { title, text, buttonLabel, formFields } = section.settings;
  const add = () => {
    // The type leaves out `placeholder`, so a new field carries none, while another required key
    // added to `PremiumFormField` must be given a first value here. "optional" and `required:
    // false` belong together: the visibility control in `FormFieldEditor` keeps the same pairing.
    const field: Omit<PremiumFormField, "placeholder"> = {
      id: nextPremiumItemId(formFields, "field"),
      label: `Campo ${formFields.length + 1}`,
      type: "text",
      visibility: "optional",
      required: false,
      options: [],
    };
    onChange({ formFields: [...formFields, field] });
  };
  return (
    <div data-premium-builder-form-inspector="true" className="flex flex-col gap-3">
      <PremiumField label="Titulo">
        <PremiumTextInput value={title} onChange={({ target }) => onChange({ title: target.value })} />
      </PremiumField>
      <PremiumField label="Descripcion">
        <PremiumTextArea rows={3} value={text} onChange={({ target }) => onChange({ text: target.value })} />
      </PremiumField>
      <PremiumField label="Boton">
        <PremiumTextInput value={buttonLabel} onChange={({ target }) => onChange({ buttonLabel: target.value })} />
      </PremiumField>
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-semibold text-small">Campos</h3>
        <AddButton
          count={formFields.length}
          most={MOST_SECTION_ITEMS.formFields}
          marks={{ "data-premium-builder-form-add-field": "true" }}
          onAdd={add}
        >
          Agregar campo
        </AddButton>
      </div>
      <ItemList
        kind="form-field"
        noun="Campo"
        items={formFields}
        onChange={(changed) => onChange({ formFields: changed })}
      >
        {(field, change) => <FormFieldEditor field={field} onChange={change} />}
      </ItemList>
    </div>
  );
}

interface FormFieldEditorProps {
  field: PremiumFormField;
  /**
   * Takes just the keys that change. Settings that depend on each other go in one call, as
   * `visibility` and `required` do.
   */
  onChange: (changes: Partial<PremiumFormField>) => void;
}

function FormFieldEditor({ field, onChange }: FormFieldEditorProps) {
  const { id, label, type, visibility, options } = field;
  // These two types need a list of answers. For other types the options are hidden but not
  // cleared, since a change of type sends `type` alone.
  const isChoice = type === "single" || type === "multiple";
  // `required` is derived from `visibility` in the same patch: "required" gives true and other
  // values give false, so this control can't make the two disagree. Options are split at line
  // breaks without trimming or dropping blanks: "S", "M" and a new line become ["S", "M", ""], and
  // joining them gives back what was typed. The field's id keeps the labels of its segmented
  // controls distinct from those of other fields.
  return (
    <>
      <PremiumField label="Nombre">
        <PremiumTextInput value={label} onChange={({ target }) => onChange({ label: target.value })} />
      </PremiumField>
      <PremiumSegmentedControl
        ariaLabel="Tipo de respuesta"
        label={`form-field-type-${id}`}
        value={type}
        options={fieldTypes}
        onChange={(next) => onChange({ type: next })}
      />
      <PremiumSegmentedControl
        ariaLabel="Visibilidad"
        label={`form-field-visibility-${id}`}
        value={visibility}
        options={visibilities}
        onChange={(next) => onChange({ visibility: next, required: next === "required" })}
      />
      {isChoice && (
        <PremiumField label="Opciones">
          <PremiumTextArea
            rows={3}
            placeholder="Una opcion por linea"
            value={options.join("\n")}
            onChange={({ target }) => onChange({ options: target.value.split("\n") })}
          />
        </PremiumField>
      )}
      {isChoice && options.length === 0 && <Note isWarning>Sin opciones, los clientes no ven esta pregunta.</Note>}
    </>
  );
}
