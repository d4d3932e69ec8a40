import { Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { CONTACTS_PART } from "../catalog/settings/catalogBlock";
import type { StoreRecord } from "../core/rules/accountRecords";
import type { DeviceNotices, StoreGoods, StoreShipping } from "../store-settings/settingsSection";
import { useUnloadWarning } from "../store-settings/unsavedSettings";
import { checkFields } from "../ui/controls/fieldFaults";
import type { ConfirmRequest } from "../ui/feedback/GlobalConfirmDialog";
import { ScreenLoading } from "../ui/ScreenLoading";
import { AdministrationHeader } from "./AdministrationHeader";
import { type AdminAccess, type AdminSectionId, type AdminWindows, listAdminSections } from "./adminSections";
import { useColorOffer } from "./appearance/catalogColour";
import { ReleaseInfo } from "./ReleaseInfo";
import { PublicationProgress } from "./settings/PublicationProgress";
import { StoreSettings } from "./settings/StoreSettings";
import type { SettingsServices } from "./settings/saveSettingsForm";
import { type DevicePreferences, isRestaurantForm } from "./settings/storeSettingsForm";
import { useSettingsDraft } from "./settings/useSettingsDraft";

interface AdministrationPanelProps extends Omit<SettingsServices, "offerColorForCatalog" | "showSettingsSection"> {
  store: StoreRecord;
  device: DevicePreferences;
  access: AdminAccess;
  /** True for people who may change how buyers pay in the catalog. */
  canManagePayments: boolean;
  /** Rises when the page is chosen again while it is open, which should scroll to its list of sections. */
  scrollToOptionsSignal: number;
  /** Calls back when another screen asks for a section of the settings. Returns a function that stops this. */
  answerSettingsRequests: (open: (sectionId: string) => void) => () => void;
  /** Does the same for the sections of the administration's list. */
  answerPanelRequests: (open: (sectionId: string) => void) => () => void;
  /** Identifies the requests that wait for approval. Empty when there are none. */
  pendingApprovalKey: string;
  setConfirmDialog: (request: ConfirmRequest) => void;
  onExitAdministration: () => void;
  onOpenMobileNavEditor: () => void;
  onOpenCatalog: () => void;
  onOpenSupport: () => void;
  onOpenLocalSyncCenter: () => void;
  deviceNotices: DeviceNotices;
  shipping: StoreShipping;
  goods: StoreGoods;
  windows: AdminWindows;
}

/** Shows the store's administration: the list of sections, and over it the open one. */
export function AdministrationPanel(props: AdministrationPanelProps) {
  const { store, device, access, showNotification, setConfirmDialog } = props;
  const [openSection, setOpenSection] = useState<AdminSectionId>();
  // The approvals open over any other section, so that what is being typed there isn't lost.
  const [areApprovalsOpen, setApprovalsOpen] = useState(false);
  const [settingsSection, setSettingsSection] = useState("");
  const [channels, setChannels] = useState({ openId: "", visits: 0 });
  const sectionsRef = useScrollToOptions(props.scrollToOptionsSignal);
  const showWrongSettings = (sectionId: string) => {
    flushSync(() => setSettingsSection(sectionId));
    const section = document.querySelector('[data-quorvi-store-settings-scroll="true"]');
    if (section) checkFields(section);
  };
  const offerColorForCatalog = useColorOffer({ ...props, ...access });
  const draft = useSettingsDraft(store, device, {
    ...props,
    offerColorForCatalog,
    showSettingsSection: showWrongSettings,
  });
  useUnloadWarning(draft.hasChanges);
  const restaurantMode = isRestaurantForm(draft.form);
  const sections = listAdminSections(access, restaurantMode);

  const selectSection = (sectionId: AdminSectionId) => {
    const isForApprovals = sectionId === "authorizations";
    setApprovalsOpen(isForApprovals);
    if (!isForApprovals) setOpenSection(sectionId);
  };
  /** Each visit gets a new key. So people who return from a channel's own site see what they changed there. */
  const openChannels = (openId = "") => {
    setChannels(({ visits }) => ({ openId, visits: visits + 1 }));
    setOpenSection("marketplaces");
  };
  const openSettings = useEffectEvent((sectionId: string) => {
    if (!access.canEditSettings) return;
    setSettingsSection(sectionId.trim());
    selectSection("store");
  });
  const openPanel = useEffectEvent((sectionId: string) => {
    const asked = sections.find(({ id }) => id === sectionId);
    if (asked?.id === "marketplaces") openChannels("mercadolibre");
    else if (asked) selectSection(asked.id);
  });

  // Somebody is waiting at a till, so the approvals open by themselves. The effects below come later, because a section
  // that was asked for explicitly takes precedence.
  useEffect(() => {
    if (props.pendingApprovalKey) setApprovalsOpen(true);
  }, [props.pendingApprovalKey]);
  const answerPanels = useEffectEvent(props.answerPanelRequests);
  useEffect(() => answerPanels((sectionId) => openPanel(sectionId)), []);
  const answer = useEffectEvent(props.answerSettingsRequests);
  useEffect(() => answer((sectionId) => openSettings(sectionId)), []);

  const section = sections.find(({ id }) => id === openSection);
  const areSettingsOpen = section?.id === "store";
  const { marketplaces: SalesChannels, authorizations: Approvals } = props.windows;
  const Window =
    section && section.id !== "store" && section.id !== "marketplaces" ? props.windows[section.id] : undefined;
  const [, askedPart] = settingsSection.split(FEED_SETTINGS);
  const askedFeed = askedPart === CONTACTS_PART ? "" : askedPart;
  const windowProps = { settings: draft.form, restaurantMode };
  const closeSection = () => setOpenSection(undefined);
  const closeSettings = () => {
    // The next time the settings are opened from the list, they shouldn't scroll to the part that was asked for now.
    setSettingsSection(settingsSection.split("#")[0] ?? "");
    closeSection();
  };
  const openFeedSettings = (channelId: string) => {
    setSettingsSection(FEED_SETTINGS + channelId);
    setOpenSection("store");
  };
  const openMobileNavEditor = () => {
    closeSection();
    props.onOpenMobileNavEditor();
  };
  return (
    <div className="relative h-full">
      <div data-quorvi-admin-scroll="true" inert={areSettingsOpen} className="h-full overflow-y-auto">
        <div className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
          <AdministrationHeader
            restaurantMode={restaurantMode}
            access={access}
            isCovered={areSettingsOpen}
            hasUnsavedSettings={draft.hasChanges && !areSettingsOpen}
            sectionsRef={sectionsRef}
            onSectionSelect={(id) => (id === "marketplaces" ? openChannels() : selectSection(id))}
            onBack={props.onExitAdministration}
            onOpenLocalSyncCenter={props.onOpenLocalSyncCenter}
          />
          <ReleaseInfo />
        </div>
      </div>
      {areSettingsOpen && (
        <StoreSettings
          store={store}
          draft={draft}
          isPageDark={device.darkModeEnabled}
          sectionId={settingsSection}
          onSectionSelect={setSettingsSection}
          onClose={closeSettings}
          onOpenProfiles={() => setOpenSection("profiles")}
          onBackToSalesChannels={askedFeed ? () => openChannels(askedFeed) : undefined}
          showNotification={showNotification}
          setConfirmDialog={setConfirmDialog}
          onOpenMobileNavEditor={openMobileNavEditor}
          onOpenCatalog={props.onOpenCatalog}
          onOpenSupport={props.onOpenSupport}
          deviceNotices={props.deviceNotices}
          shipping={props.shipping}
          goods={props.goods}
          canManagePayments={props.canManagePayments}
        />
      )}
      {Window && (
        <Suspense fallback={<SectionLoading />}>
          <Window {...windowProps} onClose={closeSection} />
        </Suspense>
      )}
      {section?.id === "marketplaces" && (
        <Suspense fallback={<SectionLoading />}>
          <SalesChannels
            {...windowProps}
            key={channels.visits}
            channelId={channels.openId}
            onChannelChange={(openId) => setChannels({ ...channels, openId })}
            onOpenFeedSettings={access.canEditSettings ? openFeedSettings : undefined}
            onClose={closeSection}
          />
        </Suspense>
      )}
      {areApprovalsOpen && (
        <Suspense fallback={<SectionLoading />}>
          <Approvals {...windowProps} onClose={() => setApprovalsOpen(false)} />
        </Suspense>
      )}
      <PublicationProgress />
    </div>
  );
}

/** The section of the catalog's settings that contains the feeds. The channel's id follows it. */
const FEED_SETTINGS = "catalogo#";

/**
 * Shows that a section is loading. The list stays faintly visible below, since most sections appear before anybody can
 * read this.
 */
function SectionLoading() {
  return (
    <div className="absolute inset-0 bg-app/85">
      <ScreenLoading label="Cargando administración..." />
    </div>
  );
}

const MARGIN_PX = 16;

function useScrollToOptions(signal: number) {
  const sectionsRef = useRef<HTMLDivElement>(null);
  const seen = useRef(signal);
  useEffect(() => {
    if (signal === seen.current) return;
    seen.current = signal;
    const frame = requestAnimationFrame(() => {
      const sections = sectionsRef.current;
      const container = sections?.closest('[data-quorvi-admin-scroll="true"]');
      if (!sections || !container) return;
      const offset = sections.getBoundingClientRect().top - container.getBoundingClientRect().top;
      container.scrollTo({ top: Math.max(0, container.scrollTop + offset - MARGIN_PX), behavior: "smooth" });
    });
    return () => cancelAnimationFrame(frame);
  }, [signal]);
  return sectionsRef;
}
