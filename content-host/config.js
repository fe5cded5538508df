/** The app that may show packages here. Set it when this host's address is not the app's own with "content." before it. */
self.APP = location.origin.replace('//content.', '//');
