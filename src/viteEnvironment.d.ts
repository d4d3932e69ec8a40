/**
 * Merges these optional strings into Vite's global `import.meta.env` type, so readers must allow
 * for `undefined`. A top-level import or export here would end the merge.
 */
interface ImportMetaEnv {
  readonly VITE_BUILD_ID?: string;
  readonly VITE_BUILD_DATE?: string;
  readonly VITE_LOCAL_BACKEND_URL?: string;
  readonly VITE_PRODUCT_DOMAIN?: string;
  readonly VITE_HOSTING_DOMAIN?: string;
  readonly VITE_SUPPORT_EMAIL?: string;
  readonly VITE_FIREBASE_API_KEY?: string;
  readonly VITE_FIREBASE_AUTH_DOMAIN?: string;
  readonly VITE_FIREBASE_PROJECT_ID?: string;
  readonly VITE_FIREBASE_STORAGE_BUCKET?: string;
  readonly VITE_FIREBASE_MESSAGING_SENDER_ID?: string;
  readonly VITE_FIREBASE_APP_ID?: string;
}
