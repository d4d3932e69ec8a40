import { Activity, type ComponentProps, memo, Suspense, useEffect, useRef, useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isColombiaStore } from "../../core/rules/storeCountry";
import { isPremiumStorePilotStore } from "../../store-design/pilotStores";
import type { DeviceNotices, StoreGoods, StoreShipping } from "../../store-settings/settingsSection";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { FilterChip } from "../../ui/controls/FilterChip";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { DesignerOverlay } from "../onlineStore/DesignerOverlay";
import { StoreSettingsSaveBar } from "./StoreSettingsSaveBar";
import { StoreSettingsShell } from "./StoreSettingsShell";
import type { SettingsServices } from "./saveSettingsForm";
import { isSameSection, type SettingsSection, settingsSections } from "./settingsSections";
import { isRestaurantForm } from "./storeSettingsForm";
import type { SettingsDraft } from "./useSettingsDraft";

const StoreDesigner = lazyWindow(() => import("../onlineStore/StoreDesigner"));

interface StoreSettingsProps {
  store: StoreRecord;
  draft: SettingsDraft;
  /** True when the page is dark now, whatever the form contains. */
  isPageDark: boolean;
  /**
   * The id of the section to open. An unknown id opens the first one. A part of the section can follow, as in
   * "carrito#bodega".
   */
  sectionId: string;
  onSectionSelect: (id: string) => void;
  onClose: () => void;
  onOpenProfiles: () => void;
  /** Leads back to the sales channels, for people who came from there to set up a channel's feed. */
  onBackToSalesChannels?: () => void;
  onOpenCatalog: () => void;
  onOpenSupport: () => void;
  showNotification: SettingsServices["showNotification"];
  setConfirmDialog: (request: ConfirmRequest) => void;
  onOpenMobileNavEditor: () => void;
  deviceNotices: DeviceNotices;
  shipping: StoreShipping;
  goods: StoreGoods;
  /** True for people who may change how buyers pay. */
  canManagePayments: boolean;
}

/** Edits all settings of the store, in sections that are saved together. */
export function StoreSettings(props: StoreSettingsProps) {
  const { store, draft, sectionId, onSectionSelect, onClose, showNotification, setConfirmDialog } = props;
  const { form, change, save, isSaving, hasChanges, discard } = draft;
  const restaurantMode = isRestaurantForm(form);
  const isForeign = !isColombiaStore(store);
  const sections = settingsSections.filter(
    ({ isForShopsOnly, isForRestaurantsOnly, isForColombiaOnly }) =>
      !(restaurantMode ? isForShopsOnly : isForRestaurantsOnly) && !(isForeign && isForColombiaOnly),
  );
  const [askedSection = "", askedPart = ""] = sectionId.split("#");
  const isAsked = ({ id }: SettingsSection) => isSameSection(id, askedSection);
  const isMissing = restaurantMode && settingsSections.find(isAsked)?.isForShopsOnly;
  const section = sections.find((one) => (isMissing ? one.isForRestaurantsOnly : isAsked(one))) ?? sections[0];

  const [isDesigning, setDesigning] = useState(false);
  const [keptIds, setKeptIds] = useState<readonly string[]>([]);
  if (section?.isKept && !keptIds.includes(section.id)) setKeptIds([...keptIds, section.id]);

  const leave = () => {
    if (!hasChanges) {
      onClose();
      return;
    }
    setConfirmDialog({
      title: "Salir sin guardar",
      msg: "Tienes cambios de configuración sin guardar. Si sales ahora se descartarán.",
      action: () => {
        discard();
        onClose();
      },
    });
  };
  useBackLayer({
    id: "admin:store-settings",
    label: "Configuracion de tienda",
    priority: 900,
    isOpen: true,
    close: leave,
  });

  if (!section) return null;
  const canDesign = !restaurantMode && isPremiumStorePilotStore(store);
  if (isDesigning && !canDesign) setDesigning(false);
  return (
    <>
      <StoreSettingsShell
        title={restaurantMode ? "Configurar restaurante" : "Configuración de tienda"}
        tabs={
          <SectionTabs
            sections={sections}
            openId={section.id}
            restaurantMode={restaurantMode}
            onSelect={onSectionSelect}
          />
        }
        sectionId={section.id}
        actions={<StoreSettingsSaveBar hasUnsavedSettings={hasChanges} isSaving={isSaving} />}
        onSubmit={save}
        onBack={leave}
        darkMode={props.isPageDark}
      >
        {sections
          .filter(
            (one) => one === section || keptIds.includes(one.id) || (one.savesPayments && draft.arePaymentsChanged),
          )
          .map((one) => (
            <Activity key={one.id} mode={one.isKept && one !== section ? "hidden" : "visible"}>
              <Suspense fallback={one === section && <ScreenLoading label="Cargando administración..." />}>
                <SectionContent
                  section={one}
                  values={form}
                  change={change}
                  isOpen={one === section}
                  askedPart={askedPart}
                  store={store}
                  restaurantMode={restaurantMode}
                  showNotification={showNotification}
                  onSectionSelect={onSectionSelect}
                  setConfirmDialog={setConfirmDialog}
                  deviceNotices={props.deviceNotices}
                  shipping={props.shipping}
                  goods={props.goods}
                  payments={{
                    canManage: props.canManagePayments,
                    onSaveRegistration: draft.registerPaymentsSave,
                    hasUnsavedSettings: hasChanges,
                    saveSettings: save,
                  }}
                  onDesignStore={() => setDesigning(true)}
                  onOpenMobileNavEditor={props.onOpenMobileNavEditor}
                  onOpenProfiles={props.onOpenProfiles}
                  onBackToSalesChannels={props.onBackToSalesChannels}
                  onOpenCatalog={props.onOpenCatalog}
                  onClose={leave}
                />
              </Suspense>
            </Activity>
          ))}
      </StoreSettingsShell>
      {isDesigning && (
        <DesignerOverlay onClose={() => setDesigning(false)}>
          <StoreDesigner
            store={store}
            form={form}
            change={change}
            showNotification={showNotification}
            setConfirmDialog={setConfirmDialog}
            goods={props.goods}
            onClose={() => setDesigning(false)}
            onOpenSupport={props.onOpenSupport}
          />
        </DesignerOverlay>
      )}
    </>
  );
}

interface SectionContentProps extends ComponentProps<SettingsSection["Content"]> {
  section: SettingsSection;
}

/** Skips the rendering of sections that are kept but hidden, so that typing in another section stays fast. */
const SectionContent = memo(
  ({ section: { Content }, ...props }: SectionContentProps) => <Content {...props} />,
  (_, { section, isOpen }) => section.isKept === true && !isOpen,
);

interface SectionTabsProps {
  sections: readonly SettingsSection[];
  openId: string;
  restaurantMode: boolean;
  onSelect: (id: string) => void;
}

function SectionTabs({ sections, openId, restaurantMode, onSelect }: SectionTabsProps) {
  const openTab = useRef<HTMLButtonElement>(null);
  // Scrolls the open tab into view, because a phone can't show all of them. A layout effect would run too early, before
  // the settings are in the page.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another section is the reason to run
  useEffect(() => {
    openTab.current?.scrollIntoView({ inline: "nearest", block: "nearest" });
  }, [openId]);
  return (
    <nav
      aria-label="Secciones"
      className="scroll-px-4 flex shrink-0 gap-2 overflow-x-auto border-line border-b px-4 py-2"
    >
      {sections.map(({ id, label, restaurantLabel }) => (
        <FilterChip
          key={id}
          ref={id === openId ? openTab : undefined}
          aria-pressed={id === openId}
          onClick={() => onSelect(id)}
        >
          {(restaurantMode && restaurantLabel) || label}
        </FilterChip>
      ))}
    </nav>
  );
}
