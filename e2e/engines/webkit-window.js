// A browser window for WebKitWebDriver that keeps what pages store: gjs -m webkit-window.js PROFILE
// The browser that comes with the driver forgets it, and has no private file system.
import GObject from 'gi://GObject';
import Gtk from 'gi://Gtk?version=3.0';
import WebKit from 'gi://WebKit2?version=4.1';
import { programArgs } from 'system';
import { addSyncHandles } from './sync-handles.js';

const [profile] = programArgs;
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Mobile/15E148 Safari/604.1';
const FEATURES = ['FileSystem', 'AccessHandle', 'FileSystemWritableStream', 'StorageAPI', 'StorageAPIEstimate'];

/** Runs in the page. The engine does not tell it of a network that only the test takes away. */
const tellOfNetwork = () => {
  const OFFLINE = 'test-offline';
  Object.defineProperty(Navigator.prototype, 'onLine', { get: () => !localStorage.getItem(OFFLINE) });
  window.setOnline = (isOnline) => {
    localStorage.setItem(OFFLINE, isOnline ? '' : 'yes');
    window.webkit.messageHandlers.network.postMessage(isOnline);
    dispatchEvent(new Event(isOnline ? 'online' : 'offline'));
  };
};

/** Runs in the page, and answers when the last letter is there. */
const passLetters = () => {
  window.compose = (letters, text) => {
    window.webkit.messageHandlers.compose.postMessage(JSON.stringify([letters, text]));
    return new Promise((resolve) => {
      addEventListener('input', ({ data }) => data === text && resolve());
    });
  };
};

/** Runs in the page: the workers get the code before their own. */
const extendWorkers = (before) => {
  const write = (code) => URL.createObjectURL(new Blob([code], { type: 'text/javascript' }));
  window.Worker = class extends Worker {
    constructor(address, options) {
      super(write(`import '${write(before)}'; import '${address}';`), options);
    }
  };
};

Gtk.init(null);
const data = new WebKit.WebsiteDataManager({
  base_data_directory: `${profile}/data`,
  base_cache_directory: `${profile}/cache`,
});
const context = new WebKit.WebContext({ website_data_manager: data });
context.set_automation_allowed(true);

const content = new WebKit.UserContentManager();
const script = `(${tellOfNetwork})(); (${passLetters})(); (${extendWorkers})(${JSON.stringify(`(${addSyncHandles})()`)});`;
const { TOP_FRAME } = WebKit.UserContentInjectedFrames;
const { START } = WebKit.UserScriptInjectionTime;
content.add_script(new WebKit.UserScript(script, TOP_FRAME, START, ['http://*.app.localhost/*'], null));
content.connect('script-message-received::network', (_, message) => {
  const isOnline = message.get_js_value().to_boolean();
  const nowhere = new WebKit.NetworkProxySettings('http://127.0.0.1:1', null);
  const { CUSTOM, DEFAULT } = WebKit.NetworkProxyMode;
  data.set_network_proxy_settings(isOnline ? DEFAULT : CUSTOM, isOnline ? null : nowhere);
});
content.register_script_message_handler('network');

const Keyboard = GObject.registerClass(
  class extends WebKit.InputMethodContext {
    shown = '';

    vfunc_get_preedit() {
      return [this.shown, [], this.shown.length];
    }

    compose(letters, text) {
      this.emit('preedit-started');
      for (let end = 1; end <= letters.length; end++) {
        this.show(letters.slice(0, end));
      }
      this.show('');
      this.emit('preedit-finished');
      this.emit('committed', text);
    }

    show(letters) {
      this.shown = letters;
      this.emit('preedit-changed');
    }
  },
);
const keyboard = new Keyboard();
content.connect('script-message-received::compose', (_, message) => {
  keyboard.compose(...JSON.parse(message.get_js_value().to_string()));
});
content.register_script_message_handler('compose');

const settings = new WebKit.Settings({ user_agent: IPHONE });
const features = WebKit.Settings.get_all_features();
for (let index = 0; index < features.get_length(); index++) {
  const feature = features.get(index);
  if (FEATURES.includes(feature.get_identifier())) {
    settings.set_feature_enabled(feature, true);
  }
}

context.connect('automation-started', (_, session) => {
  session.set_application_info(new WebKit.ApplicationInfo());
  session.connect('create-web-view', () => {
    const view = new WebKit.WebView({
      web_context: context,
      settings,
      user_content_manager: content,
      is_controlled_by_automation: true,
    });
    view.set_input_method_context(keyboard);
    const window = new Gtk.Window({ default_width: 390, default_height: 800 });
    window.add(view);
    window.show_all();
    return view;
  });
});
Gtk.main();
