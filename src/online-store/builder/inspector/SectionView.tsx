import { ArrowDown, ArrowUp, Copy, Eye, EyeOff, Trash2 } from "lucide-react";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumSectionTypeLabels } from "../../../store-design/sectionTypes";
import { PremiumField, PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelHead } from "../controls/panelParts";
import { PremiumBuilderDeviceViewPanel } from "../panels/PremiumBuilderDeviceViewPanel";
import { CheckRow, Note } from "./InspectorParts";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { QuickPresets } from "./QuickPresets";
import { SavedSectionCard } from "./SavedSectionCard";
import { SectionReview } from "./SectionReview";
import { LinkPlaces } from "./sections/LinkPlaces";
import { SectionEditor } from "./sections/SectionEditor";

interface SectionViewProps extends PremiumBuilderInspectorProps {
  section: PremiumBuilderSection;
}

export function SectionView({ section, ...props }: SectionViewProps) {
  const { builder, onSectionPatch } = props;
  const { id, type, label, locked, visible, componentRef } = section;
  const isListed = builder.pages.some(({ sectionIds }) => sectionIds.includes(id));
  return (
    <div
      data-premium-builder-inspector={type}
      data-premium-builder-advanced-inspector="true"
      className="flex min-w-0 flex-col gap-4"
    >
      <PanelHead eyebrow="Editando" title={getPremiumSectionLabel(section)} />
      <PremiumField label="Nombre de esta seccion">
        <PremiumTextInput
          value={label}
          placeholder={premiumSectionTypeLabels[type]}
          onChange={({ target }) => onSectionPatch(id, { label: target.value })}
        />
      </PremiumField>
      {!locked && (
        <CheckRow label="Visible" checked={visible} onChange={(checked) => onSectionPatch(id, { visible: checked })} />
      )}
      <SectionActions {...props} section={section} />
      {!isListed && <Note isWarning>Ninguna página tiene esta sección. Tráela de vuelta desde «Insertar».</Note>}
      <SectionReview section={section} builder={builder} />
      <QuickPresets section={section} {...props} />
      <PremiumBuilderDeviceViewPanel
        builder={builder}
        section={section}
        onDeviceMode={props.onDeviceMode}
        onResponsivePatch={props.onResponsivePatch}
      />
      {componentRef && (
        <SavedSectionCard
          {...props}
          sectionId={id}
          componentRef={componentRef}
          isSaved={builder.blocks.savedSections.some((saved) => saved.id === componentRef.definitionId)}
        />
      )}
      {(type === "button" || type === "link") && <LinkPlaces builder={builder} />}
      {/* A click on the section, on the canvas, leads here. */}
      <div data-premium-builder-inspector-focus="content" className="flex scroll-my-4 flex-col gap-3">
        <SectionEditor
          section={section}
          catalog={props.catalog}
          mediaStoreId={props.mediaStoreId}
          onSectionSettingsPatch={props.onSectionSettingsPatch}
          onOpenImageEditor={props.onOpenImageEditor}
          onDetachGlobalInstance={props.onDetachGlobalInstance}
        />
      </div>
    </div>
  );
}

function SectionActions({ section, ...actions }: SectionViewProps) {
  const { id, locked, visible } = section;
  const isKept = locked || id === "catalog";
  const remove = () => actions.onSectionRemove?.(id);
  return (
    <div className="flex flex-col gap-1.5">
      <div data-premium-builder-inspector-actions="true" className="grid grid-cols-4 gap-1.5">
        <PanelButton
          title="Mover arriba"
          icon={ArrowUp}
          onClick={() => actions.onSectionMove?.(id, -1)}
          className={CELL}
        >
          Arriba
        </PanelButton>
        <PanelButton
          title="Mover abajo"
          icon={ArrowDown}
          onClick={() => actions.onSectionMove?.(id, 1)}
          className={CELL}
        >
          Abajo
        </PanelButton>
        <PanelButton
          title="Duplicar seccion"
          icon={Copy}
          disabled={locked}
          onClick={() => actions.onSectionDuplicate?.(id)}
          className={CELL}
        >
          Copiar
        </PanelButton>
        <PanelButton
          title={isKept ? "Seccion bloqueada" : "Eliminar seccion"}
          icon={Trash2}
          disabled={isKept}
          onClick={remove}
          className={CELL}
        >
          Borrar
        </PanelButton>
      </div>
      <div data-premium-builder-section-quick-actions="true" className="grid grid-cols-2 gap-1.5">
        <PanelButton icon={visible ? EyeOff : Eye} onClick={() => actions.onSectionPatch(id, { visible: !visible })}>
          {visible ? "Ocultar" : "Mostrar"}
        </PanelButton>
        <PanelButton disabled={isKept} onClick={remove}>
          {isKept ? "Bloqueado" : "Eliminar"}
        </PanelButton>
      </div>
    </div>
  );
}

const CELL = "flex-col gap-0.5! py-1.5! text-caption!";
