import { Check } from "lucide-react";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import {
  APPROVED_TEMPLATE,
  DEFAULT_TEMPLATE_LANGUAGE,
  type WhatsappEvent,
  whatsappTemplateLanguages,
} from "./notificationEvents";
import type { WhatsappNotifications } from "./useWhatsappNotifications";
import type { WhatsappMessageTemplate } from "./whatsappRecords";

interface TemplatesDialogProps {
  notifications: WhatsappNotifications;
  events: readonly WhatsappEvent[];
}

/** Chooses which events send a notice, and the approved text for each. */
export function TemplatesDialog({ notifications, events }: TemplatesDialogProps) {
  const { templates, busy, closeDialog, save } = notifications;
  return (
    <FormDialog
      title="Eventos y plantillas de Meta"
      maxWidth="sm:max-w-2xl"
      // Lower than the lists of the fields, so that "back" closes those first.
      backLayerPriority={970}
      submitLabel="Guardar plantillas"
      isSaving={busy === "save"}
      onClose={closeDialog}
      onSubmit={save}
    >
      <p className="text-muted text-small">
        Cada plantilla debe estar APPROVED en Meta. En v1, las plantillas operativas usan una variable para la
        referencia del pedido; “Cambio de encargo” usa una segunda variable para el estado.
      </p>
      <ul className="flex flex-col divide-y divide-line">
        {events.map((event) => (
          <EventRow key={event.id} event={event} notifications={notifications} />
        ))}
      </ul>
      {templates.length === 0 && (
        <p className="rounded-control bg-warn-ground p-3 text-warn">
          Meta no devolvió plantillas. Créala y apruébala en WhatsApp Manager antes de activar el evento.
        </p>
      )}
    </FormDialog>
  );
}

function EventRow({ event, notifications }: { event: WhatsappEvent; notifications: WhatsappNotifications }) {
  const { templates, preferences, busy, changeEvent, chooseTemplate, chooseLanguage } = notifications;
  const { id, label, suggestedTemplate } = event;
  const { name = "", languageCode = DEFAULT_TEMPLATE_LANGUAGE } = preferences.templates[id] ?? {};
  const names = [...new Set(templates.map((template) => template.name))];
  const offered = templates.filter((template) => template.name === name);
  const languages = offered.length > 0 ? offered.map((template) => template.languageCode) : whatsappTemplateLanguages;
  const isSaving = busy === "save";
  return (
    <li className="flex flex-col gap-2 py-3">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <QuorviCheckbox
          label={label}
          checked={preferences.enabledEvents[id] === true}
          disabled={isSaving}
          onChange={({ target }) => changeEvent(id, target.checked)}
        />
        <TemplateBadge template={offered.find((template) => template.languageCode === languageCode)} />
      </div>
      <div className="grid gap-2 sm:grid-cols-[2fr_1fr]">
        <QuorviSelect
          ariaLabel={`Plantilla de ${label}`}
          modalTitle={`Plantilla de ${label}`}
          value={name}
          options={[
            { value: "", label: `Selecciona plantilla (sugerida: ${suggestedTemplate})` },
            ...names.map((value) => ({ value, label: value })),
          ]}
          disabled={isSaving}
          onChange={(value) => chooseTemplate(id, value)}
        />
        <QuorviSelect
          ariaLabel={`Idioma de ${label}`}
          modalTitle={`Idioma de ${label}`}
          value={languageCode}
          options={[...new Set(languages)]}
          disabled={isSaving}
          onChange={(value) => chooseLanguage(id, value)}
        />
      </div>
    </li>
  );
}

function TemplateBadge({ template }: { template: WhatsappMessageTemplate | undefined }) {
  if (!template) return <QuorviStatusBadge tone="warning">SIN ELEGIR</QuorviStatusBadge>;
  const { status, bodyParameterCount } = template;
  const isApproved = status === APPROVED_TEMPLATE;
  return (
    <QuorviStatusBadge tone={isApproved ? "success" : "warning"} icon={isApproved ? Check : undefined}>
      {`${status} · ${bodyParameterCount} var.`}
    </QuorviStatusBadge>
  );
}
