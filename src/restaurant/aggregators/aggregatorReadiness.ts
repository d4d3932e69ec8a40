/** What the cloud says of one platform's saved settings. */
export interface AggregatorReadiness {
  id: string;
  /** One of `aggregatorConnectionStatusLabels`, or one of a newer version. */
  connectionStatus: string;
  /** The share of the menu that has a product on the platform. */
  mappingCoveragePercent: number;
  /** Products of the platform that stand for several dishes. */
  duplicateProviderIds: string[];
  /** Orders can come in. */
  ready: boolean;
}

export const aggregatorConnectionStatusLabels: Partial<Record<string, string>> = {
  connected: "Conectado",
  provider_onboarding_required: "Falta que la plataforma lo apruebe",
  not_requested: "No solicitado",
};
