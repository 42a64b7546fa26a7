import packageJson from './package.json' with { type: 'json' }

/** Only the demo, in a network of one's own, is reached without https. */
const isOpen = process.env.VITE_API_URL?.startsWith('http:')

export default {
  appId: 'com.brevik.tallora',
  appName: 'Tallora',
  webDir: '.cache/phone',
  server: {
    // For web views that are too old for the app.
    errorPath: 'outdated.html',
    // A page that came by https could open neither the live link nor the pictures there.
    ...(isOpen && { androidScheme: 'http', cleartext: true }),
  },
  // Huawei counts its own web view: 12 is built on 92.
  android: { minWebViewVersion: 92, minHuaweiWebViewVersion: 12 },
  ios: {
    // This plugin holds private addresses of the settings, for which the App Store refuses an app.
    includePlugins: Object.keys(packageJson.dependencies).filter(
      (name) => name.includes('capacitor') && name !== 'capacitor-native-settings',
    ),
  },
  plugins: {
    // The backend needn't let in requests from a page of another origin.
    CapacitorHttp: { enabled: true },
    // Dark signs on the app's light ground, whatever look the phone has.
    SystemBars: { style: 'LIGHT' },
  },
}
