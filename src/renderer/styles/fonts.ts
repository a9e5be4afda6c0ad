// Not from a stylesheet: the build names the licences of what scripts import.
import '@fontsource-variable/ibm-plex-sans/index.css';
import '@fontsource-variable/ibm-plex-sans/wght-italic.css';
import '@fontsource/ibm-plex-mono/400.css';
import '@fontsource/ibm-plex-mono/500.css';
import '@fontsource/ibm-plex-mono/600.css';
