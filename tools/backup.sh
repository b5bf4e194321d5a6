#!/bin/bash
# backup.sh SETTINGS FOLDER
# Saves the database and the stored files that the file SETTINGS names: one pair a day into FOLDER, of which the newest seven stay. A backup
# that fails changes none of the older ones.
set -eu
umask 077
[ $# -eq 2 ] || { echo "Usage: backup.sh SETTINGS FOLDER" >&2; exit 2; }
settings=$(readlink -f "$1")
mkdir -p "$2"
folder=$(readlink -f "$2")

cd "$(dirname "$(readlink -f "$0")")/.."
. "$settings"
files=$(readlink -e "${FILES:-.data/files}") || { echo "No folder ${FILES:-.data/files}: FILES in $settings needs its full path" >&2; exit 1; }
: "${DATABASE_URL:?is missing in $settings}"

# Every user of the machine can read a command's arguments, but not its environment. In the address % and two digits stand for a sign.
address=$DATABASE_URL
if [[ $address =~ ^([a-z]+://[^/:@]*):([^/@]*)(@.*)$ ]]; then
  address=${BASH_REMATCH[1]}${BASH_REMATCH[3]}
  password=${BASH_REMATCH[2]//\\/\\\\}
  export PGPASSWORD=$(printf %b "${password//%/\\x}")
fi

cd "$folder"
trap 'rm -f unfinished.*' EXIT
pg_dump --format=custom --file=unfinished.dump "$address"
# 1 is no failure: somebody has added or removed a photo meanwhile.
tar --create --gzip --file=unfinished.tar.gz --directory="$files" . || [ $? -eq 1 ]

day=$(date +%F)
for kind in dump tar.gz; do
  mv "unfinished.$kind" "volmira-$day.$kind"
  ls -r volmira-*."$kind" | tail -n +8 | xargs -r rm
done
