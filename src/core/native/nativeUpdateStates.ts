/** What the shell tells about a newer installed application. Which fields come depends on the method that answers. */
export interface NativeApkUpdateState {
  updateAvailable?: boolean;
  availableBuild?: number;
  apkVersionCode?: number;
  versionCode?: number;
  nativeBuild?: number;
  currentBuild?: number;
  apkVersionName?: string;
  versionName?: string;
  releaseNotes?: string;
  /** False when the shell updates itself from an APK of ours; true or missing when the store does it. */
  managedByPlay?: boolean;
  binaryUpdates?: string;
  destination?: string;

  upToDate?: boolean;
  /** A downloaded APK failed validation and must be downloaded again. */
  invalidCachedApk?: boolean;
  downloadPending?: boolean;
  downloaded?: boolean;
  readyToInstall?: boolean;
  pendingInstall?: boolean;
  /** The person must first allow installing from this source. */
  permissionRequired?: boolean;
  installerOpened?: boolean;
  opened?: boolean;
  reusedDownload?: boolean;
  progress?: number;
  downloadedBytes?: number;
  totalBytes?: number;
  sizeBytes?: number;
}

/** What the shell tells about a newer web build, which it can swap without installing anything. */
export interface LiveUpdateStatus {
  updateAvailable?: boolean;
  buildId?: string;
  createdAt?: string;
  /** "bundled", also when missing, while the build that came with the installed application runs. */
  activeVersion?: string;
  /** A downloaded build that waits to be activated. */
  pendingVersion?: string;
  downloaded?: boolean;
  downloadPending?: boolean;
  status?: string;
  progress?: number | null;
  downloadedBytes?: number;
  totalBytes?: number;
  sizeBytes?: number;
  nativeBuild?: number;
  /** The newer web build needs a newer installed application, of at least this build number. */
  nativeUpdateRequired?: boolean;
  minNativeBuild?: number;
  manifestNativeBuild?: number;
  manifestVersion?: string;
  version?: string;
  channel?: string;
  lastCheckedAt?: string;
  lastError?: string;
}
