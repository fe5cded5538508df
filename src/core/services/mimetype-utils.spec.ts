/*
 * Runs each file name through extension, type, group, embedding and icon, where each answer builds
 * on the extension found first.
 */
import { TestBed } from '@angular/core/testing';
import { CoreMimetypeUtilsProvider } from './mimetype-utils.service';

// Columns are name, extension, type, group and whether a page can embed it. Only the last dot
// counts, so "a.b.tar.gz" gives "gz"; a dot in a folder name or at the start of a name gives no
// extension.
test.each([
  ['report.PDF', 'pdf', 'application/pdf', 'pdf', true],
  ['Homework #3?.docx', 'docx', /wordprocessingml/, 'document', false],
  ['a.b.tar.gz', 'gz', 'application/gzip', 'archive', false],
  ['marks.ods', 'ods', /opendocument/, 'spreadsheet', false],
  ['talk.key', 'key', /keynote/, 'presentation', false],
  ['photo.jpeg', 'jpeg', 'image/jpeg', 'image', true],
  ['drawing.tga', 'tga', 'image/x-tga', 'image', false],
  ['index.html', 'html', 'text/html', 'web', false],
  ['song.opus', 'opus', 'audio/ogg', 'audio', true],
  ['file.unheardof', 'unheardof', undefined, undefined, false],
  ['folder.zip/name', '', undefined, undefined, false],
  ['sites/.hidden', '', undefined, undefined, false],
])('knows the type of %s', (name, extension, type, group, canBeEmbedded) => {
  const utils = TestBed.inject(CoreMimetypeUtilsProvider);
  expect(utils.getFileExtension(name)).toBe(extension);
  // A pattern stands in for long type names; `undefined` needs the exact comparison.
  if (type instanceof RegExp) {
    expect(utils.getMimeType(extension)).toMatch(type);
  } else {
    expect(utils.getMimeType(extension)).toBe(type);
  }
  expect(utils.getExtensionType(extension)).toBe(group);
  expect(utils.canBeEmbedded(extension)).toBe(canBeEmbedded);
  expect(utils.getFileIcon(name)).toBe(`assets/img/files/${group ?? 'unknown'}.png`);
});
