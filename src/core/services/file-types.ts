/** Kinds of files, each with a picture of its name in assets/img/files and the extensions that people know it by. */
const GROUPS = {
  archive: 'zip 7z rar tar gz tgz bz2 xz',
  audio: 'mp3 m4a aac wav ogg oga opus flac weba mid midi wma amr aif aiff',
  book: 'epub mobi azw fb2',
  calendar: 'ics',
  code: 'css js mjs json xml yml yaml py ipynb java c h cpp cs go rs kt swift php rb lua r sh sql',
  contact: 'vcf',
  database: 'accdb db mdb odb sqlite',
  document: 'docx doc docm dotx odt ott rtf pages wpd tex',
  font: 'ttf otf woff woff2',
  image: 'jpg jpeg png gif webp avif heic heif svg bmp tif tiff',
  model: 'stl obj glb gltf 3mf',
  pdf: 'pdf',
  presentation: 'pptx ppt pptm ppsx pps potx odp otp key',
  program: 'exe msi apk dmg deb jar',
  spreadsheet: 'xlsx xls xlsm xltx ods ots csv tsv numbers',
  text: 'txt md log',
  video: 'mp4 m4v mov webm ogv avi mkv wmv mpg mpeg 3gp flv',
  web: 'html htm xhtml',
};

export type CoreFileGroup = keyof typeof GROUPS;

const BY_EXTENSION = new Map(
  Object.entries(GROUPS).flatMap(([group, extensions]) =>
    extensions.split(' ').map((extension) => [extension, group as CoreFileGroup]),
  ),
);

export function isFileGroup(name: string): name is CoreFileGroup {
  return Object.hasOwn(GROUPS, name);
}

export function findFileGroup(extension: string): CoreFileGroup | undefined {
  return BY_EXTENSION.get(extension);
}

export function extensionsOfGroup(group: CoreFileGroup): readonly string[] {
  return GROUPS[group].split(' ');
}
