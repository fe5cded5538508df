# Zawgyi text stands in the order in which it is drawn, and its signs bring their own places. A browser leaves them
# alone only if the font names Myanmar by the old tag "mymr", for letters (GSUB) and for places (GPOS): without the
# first it reorders them like standard Unicode, without the second it moves the signs itself.
# python3 mend-zawgyi.py ZawgyiOne2008.ttf OUT.ttf
import sys
from fontTools.ttLib import TTFont, newTable
from fontTools.ttLib.tables import otTables as ot

def myanmar():
    lang = ot.DefaultLangSys()
    lang.LookupOrder, lang.ReqFeatureIndex, lang.FeatureIndex, lang.FeatureCount = None, 0xFFFF, [], 0
    record = ot.ScriptRecord()
    record.ScriptTag, record.Script = 'mymr', ot.Script()
    record.Script.DefaultLangSys, record.Script.LangSysRecord, record.Script.LangSysCount = lang, [], 0
    return record

font = TTFont(sys.argv[1])
scripts = font['GSUB'].table.ScriptList
scripts.ScriptRecord = sorted(scripts.ScriptRecord + [myanmar()], key=lambda record: record.ScriptTag)
places = newTable('GPOS')
places.table = ot.GPOS()
places.table.Version = 0x00010000
places.table.ScriptList, places.table.FeatureList, places.table.LookupList = ot.ScriptList(), ot.FeatureList(), ot.LookupList()
places.table.ScriptList.ScriptRecord = [myanmar()]
places.table.FeatureList.FeatureRecord = []
places.table.LookupList.Lookup = []
font['GPOS'] = places
if 'DSIG' in font:
    del font['DSIG']  # the signature no longer fits the file
font.save(sys.argv[2])
